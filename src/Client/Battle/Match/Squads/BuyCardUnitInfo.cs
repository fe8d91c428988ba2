using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>The local player wants to place an offered card.</summary>
public readonly record struct BuyCardUnitInfo(Cards Card, ShopCard ShopCard)
{
    /// <summary>None: the game chooses a cell.</summary>
    public Coords Coords { get; init; }

    /// <summary>The card in the hand, where there is one.</summary>
    public ReferenceView? CardView { get; init; }

    /// <summary>The unit that stands there already as a preview.</summary>
    public SquadUnit? SquadUnit { get; init; }
}
