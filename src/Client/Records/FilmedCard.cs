using Kesh.Client.User;
using Kesh.Engine.Tree;

namespace Kesh.Client.Records;

/// <summary>Says which card the film in this element shows, so that its numbers match the card's level.</summary>
public sealed class FilmedCard : Component
{
    public CardInfo? Card { get; set; }
}
