using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Field;

/// <summary>
/// The regular grid on which a fight is calculated: cell (0, 0) has its middle at the origin, columns run along x,
/// rows along y. Fixed before the battle. How it looks on screen is <see cref="FieldProjection"/>.
/// </summary>
public sealed class FieldGeometry
{
    /// <param name="rows">Rows of the whole field, both halves.</param>
    /// <param name="cols">Columns.</param>
    /// <param name="scale">Size of a cell, and of everything drawn on it.</param>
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

    /// <summary>The cell around a position; it may lie outside the field.</summary>
    public Coords GetCoordsByLogic(in LogicPoint position) => new(
        Rounding.Floor((position.Y + (SlotHeight / 2f)) / SlotHeight),
        Rounding.Floor((position.X + (SlotWidth / 2f)) / SlotWidth));

    /// <summary>Whether a cell of a player's own frame lies on his half.</summary>
    public bool IsInsideHalf(Coords cell) =>
        cell.HasValue && cell.Row >= 0 && cell.Row < Rows / 2 && cell.Col >= 0 && cell.Col < Cols;

    public bool IsInside(int row, int col) => row >= 0 && row < Rows && col >= 0 && col < Cols;
}
