using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Field;

/// <summary>
/// The regular grid on which a fight is calculated. The middle of cell (0, 0) is the origin, x grows with the column
/// and y with the row. <see cref="FieldProjection"/> defines how the grid looks on screen.
/// </summary>
public sealed class FieldGeometry
{
    /// <param name="rows">Number of rows on both halves together.</param>
    /// <param name="scale">Size of a cell in field units.</param>
    public FieldGeometry(int rows, int cols, float scale = 1f)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(rows, 2);
        ArgumentOutOfRangeException.ThrowIfLessThan(cols, 1);
        Rows = rows;
        Cols = cols;
        Scale = scale;
        SlotWidth = scale;
        SlotHeight = scale;
    }

    public int Rows { get; }

    public int Cols { get; }

    public float Scale { get; }

    public float SlotWidth { get; }

    public float SlotHeight { get; }

    public LogicPoint GetLogicPosition(Coords cell) => GetLogicPosition(cell.Row, cell.Col);

    public LogicPoint GetLogicPosition(int row, int col) => new(SlotWidth * col, SlotHeight * row);

    /// <summary>Returns the cell at a position. It may be outside the field.</summary>
    public Coords GetCoordsByLogic(in LogicPoint position) => new(
        Rounding.Floor((position.Y + (SlotHeight / 2f)) / SlotHeight),
        Rounding.Floor((position.X + (SlotWidth / 2f)) / SlotWidth));

    /// <summary>Whether a cell is on the player's own half. The cell is given as the player sees the field.</summary>
    public bool IsInsideHalf(Coords cell) =>
        cell.HasValue && cell.Row >= 0 && cell.Row < Rows / 2 && cell.Col >= 0 && cell.Col < Cols;

    public bool IsInside(int row, int col) => row >= 0 && row < Rows && col >= 0 && col < Cols;
}
