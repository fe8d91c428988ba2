using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Views;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A card that the local player wants to place.</summary>
public readonly record struct BuyCardUnitInfo(Cards Card, ShopCard ShopCard)
{
    /// <summary>Cell for the unit. If it has no value or another unit is there, the game chooses a cell.</summary>
    public Coords Coords { get; init; }

    /// <summary>View of the card in the hand; null if a bot plays for the player.</summary>
    public ReferenceView? CardView { get; init; }

    /// <summary>Unit that is already on the field if the player has dragged the card there; otherwise null.</summary>
    public SquadUnit? SquadUnit { get; init; }
}
