using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>What the card's window shows.</summary>
public sealed class CardWindowContext
{
    public CardInfo? CardInfo { get; init; }

    /// <summary>With the upgrade and the choice for the deck, where the player owns the card.</summary>
    public bool FullMode { get; init; }

    /// <summary>Arrows lead on to all other cards.</summary>
    public bool RotateOverCards { get; init; }

    public bool DisableSelection { get; init; }
}
