namespace Kesh.Content;

/// <summary>What the deck's window needs to know about a card or an emoji.</summary>
public interface IGridCell
{
    int Id { get; }

    IGridCell Clone();
}
