namespace Kesh.Simulation.Field;

/// <summary>
/// A cell of the battlefield, or no cell. Row 0 is the back row of whoever the frame belongs to: in the logic frame,
/// in which fights run, that is Blue. All changes but those of a single row or column leave "no cell" alone.
/// </summary>
public readonly record struct Coords(bool HasValue, int Row, int Col)
{
    public Coords(int row, int col)
        : this(true, row, col)
    {
    }

    /// <summary>The cell as the other side sees it, over the whole field.</summary>
    public Coords Transpose(FieldGeometry field) =>
        HasValue ? new(field.Rows - 1 - Row, field.Cols - 1 - Col) : this;

    /// <summary>A cell of one half as the same cell of the other half's own frame.</summary>
    public Coords Inverse(FieldGeometry field) =>
        HasValue ? new((field.Rows / 2) - 1 - Row, field.Cols - 1 - Col) : this;

    /// <summary>Mirrored across the middle line.</summary>
    public Coords ReflectRow(FieldGeometry field) => HasValue ? new(field.Rows - 1 - Row, Col) : this;

    /// <summary>Mirrored left to right.</summary>
    public Coords ReflectCol(FieldGeometry field) => HasValue ? new(Row, field.Cols - 1 - Col) : this;

    public Coords ChangeCol(int col) => new(Row, col);

    public Coords ChangeRow(int row) => new(row, Col);

    public override string ToString() => $"[Row: {Row}, Col: {Col}, HasValue: {HasValue}]";
}
