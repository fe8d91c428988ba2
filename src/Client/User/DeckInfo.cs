namespace Kesh.Client.User;

public sealed class DeckInfo
{
    /// <summary>In the order of the slots; the same objects as the player's own cards.</summary>
    public List<CardInfo> Cards { get; } = [];
}
