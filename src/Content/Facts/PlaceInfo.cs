namespace Kesh.Content.Facts;

/// <summary>A column and a row of the grid.</summary>
public readonly record struct Cell(int Col, int Row);

/// <summary>
/// Where something stands in a scripted fight: a cell of one half, its row counted from the half's front. Without a
/// cell the game chooses one.
/// </summary>
public abstract class PlaceInfo
{
    public Cell? Cell { get; set; }

    public bool IsOpponentField { get; set; }

    /// <summary>The cell as the grid counts them from its owner's side.</summary>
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
