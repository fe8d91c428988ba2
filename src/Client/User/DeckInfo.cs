namespace Kesh.Client.User;

public sealed class DeckInfo
{
    /// <summary>
    /// The deck's cards in the order of its slots. In <see cref="UserInfo.Decks"/>, they are the same objects as in
    /// <see cref="UserInfo.AvailCards"/>.
    /// </summary>
    public List<CardInfo> Cards { get; } = [];
}
