namespace Kesh.Content;

/// <summary>What lies in a cell of one of the player's decks: a card or an emoji.</summary>
public interface IGridCell
{
    int Id { get; }

    IGridCell Clone();
}
