using Kesh.Client.User;
using Kesh.Content;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>Compares items by their ids. For cards, also compares the number of copies and the level.</summary>
public sealed class GridCellComparer : IEqualityComparer<IGridCell>
{
    public static GridCellComparer Comparer { get; } = new();

    public bool Equals(IGridCell? x, IGridCell? y)
    {
        if (x is CardInfo || y is CardInfo)
        {
            return x is CardInfo a && y is CardInfo b
                && (a.CardId, a.Count, a.LevelIndex) == (b.CardId, b.Count, b.LevelIndex);
        }

        return x?.Id == y?.Id;
    }

    public int GetHashCode(IGridCell cell) => cell.Id.GetHashCode();
}
