namespace Kesh.Content.Facts;

/// <summary>A cell of the grid.</summary>
public readonly record struct Cell(int Col, int Row);

/// <summary>
/// A place for a card or a mob on one half of the field. In scripted battles, row 0 is the half's top row on the
/// player's screen. Without a cell, the game chooses a place for a card, but leaves out a mob.
/// </summary>
public abstract class PlaceInfo
{
    public Cell? Cell { get; set; }

    public bool IsOpponentField { get; set; }

    /// <summary>
    /// Converts the cell to the view of the half's owner, in which row 0 is closest to them. Returns null if there is
    /// no cell.
    /// </summary>
    public Cell? GetCoords(FightModeInfo grid)
    {
        if (Cell is not { } cell)
        {
            return null;
        }

        var half = grid.Rows / 2;
        var own = cell with { Row = half - 1 - cell.Row };
        return IsOpponentField ? new Cell(grid.Cols - 1 - own.Col, half - 1 - own.Row) : own;
    }
}

public sealed class PlaceCardInfo : PlaceInfo
{
    public int CardId { get; set; }

    public int LevelIndex { get; set; }
}

public sealed class PlaceMobInfo : PlaceInfo
{
    public int SpecialCellId { get; set; }
}
