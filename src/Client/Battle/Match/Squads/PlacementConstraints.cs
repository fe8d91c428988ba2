using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// The only cell where the player may drop units and, if <paramref name="Card"/> isn't null, the only card whose units
/// they may drop there.
/// </summary>
public sealed record PlacementConstraints(Coords Coords, Cards? Card = null)
{
    public bool IsValid(SquadUnit unit) => (Card == null || Card == unit.Card) && IsValid(unit.Coords);

    public bool IsValid(Coords coords) => coords == Coords;
}
