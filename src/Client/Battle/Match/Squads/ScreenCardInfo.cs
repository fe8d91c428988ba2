using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A card in the hand.</summary>
/// <param name="CardView">View of the card; null without a display.</param>
public sealed record ScreenCardInfo(Cards Card, ShopCard ShopCard, ReferenceView? CardView = null);
