namespace Kesh.Client.User;

public sealed class DeckInfo
{
    /// <summary>
    /// The deck's cards in the order of its slots. The decks in <see cref="UserInfo.Decks"/> contain the same card
    /// objects as <see cref="UserInfo.AvailCards"/>.
    /// </summary>
    public List<CardInfo> Cards { get; } = [];
}
