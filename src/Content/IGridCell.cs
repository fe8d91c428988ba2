namespace Kesh.Content;

/// <summary>A card or an emoji that a player can put into a deck.</summary>
public interface IGridCell
{
    int Id { get; }

    IGridCell Clone();
}
