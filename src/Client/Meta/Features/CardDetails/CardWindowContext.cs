using Kesh.Client.User;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>Tells <see cref="CardWindow"/> what to show.</summary>
public sealed class CardWindowContext
{
    public CardInfo? CardInfo { get; init; }

    /// <summary>
    /// Whether the owner can upgrade the card here and, unless <see cref="DisableSelection"/> is set, put it into the
    /// deck.
    /// </summary>
    public bool FullMode { get; init; }

    /// <summary>Whether arrows lead to the other cards.</summary>
    public bool RotateOverCards { get; init; }

    public bool DisableSelection { get; init; }
}
