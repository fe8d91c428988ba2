using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A card of the hand.</summary>
/// <param name="CardView">Its view, where there is a display.</param>
public sealed record ScreenCardInfo(Cards Card, ShopCard ShopCard, ReferenceView? CardView = null);
