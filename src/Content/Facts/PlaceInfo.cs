namespace Kesh.Content.Facts;

/// <summary>A cell of the grid.</summary>
public readonly record struct Cell(int Col, int Row);

/// <summary>
/// A place in a scripted fight, on the player's or the opponent's half of the field. The cell is counted within that
/// half, as the player sees it: row 0 is the top row of the half. If the cell is null, the game chooses a cell for a
/// card, and a mob isn't placed at all.
/// </summary>
public abstract class PlaceInfo
{
    public Cell? Cell { get; set; }

    public bool IsOpponentField { get; set; }

    /// <summary>
    /// Returns the cell as the owner of the half sees it: row 0 is closest to them. Returns null if the game chooses
    /// the cell.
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
