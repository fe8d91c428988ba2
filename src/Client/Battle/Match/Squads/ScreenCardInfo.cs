using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A card that is or was in a player's hand.</summary>
/// <param name="CardView">View of the card in the hand; null if it isn't known.</param>
public sealed record ScreenCardInfo(Cards Card, ShopCard ShopCard, ReferenceView? CardView = null);
