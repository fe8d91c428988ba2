namespace Kesh.Content;

/// <summary>A card or an emoji in one of the player's decks.</summary>
public interface IGridCell
{
    int Id { get; }

    IGridCell Clone();
}
