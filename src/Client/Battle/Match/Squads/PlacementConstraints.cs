using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>The only cell on which the next unit may be placed, and the only card, if one is named.</summary>
public sealed record PlacementConstraints(Coords Coords, Cards? Card = null)
{
    public bool IsValid(SquadUnit unit) => (Card == null || Card == unit.Card) && IsValid(unit.Coords);

    public bool IsValid(Coords coords) => coords == Coords;
}
