namespace Kesh.Simulation.Field;

/// <summary>
/// A cell of the battlefield, or no cell. Row 0 is the back row of the side whose view is used; fights use Blue's view.
/// All methods except <see cref="ChangeCol"/> and <see cref="ChangeRow"/> leave "no cell" unchanged.
/// </summary>
public readonly record struct Coords(bool HasValue, int Row, int Col)
{
    public Coords(int row, int col)
        : this(true, row, col)
    {
    }

    /// <summary>
    /// Returns the cell turned by 180 degrees on the whole field, which is how the other side sees it.
    /// </summary>
    public Coords Transpose(FieldGeometry field) =>
        HasValue ? new(field.Rows - 1 - Row, field.Cols - 1 - Col) : this;

    /// <summary>Returns a cell of the player's own half, turned by 180 degrees within that half.</summary>
    public Coords Inverse(FieldGeometry field) =>
        HasValue ? new((field.Rows / 2) - 1 - Row, field.Cols - 1 - Col) : this;

    /// <summary>Returns the cell mirrored at the middle line.</summary>
    public Coords ReflectRow(FieldGeometry field) => HasValue ? new(field.Rows - 1 - Row, Col) : this;

    /// <summary>Returns the cell mirrored from left to right.</summary>
    public Coords ReflectCol(FieldGeometry field) => HasValue ? new(Row, field.Cols - 1 - Col) : this;

    public Coords ChangeCol(int col) => new(Row, col);

    public Coords ChangeRow(int row) => new(row, Col);

    public override string ToString() => $"[Row: {Row}, Col: {Col}, HasValue: {HasValue}]";
}
