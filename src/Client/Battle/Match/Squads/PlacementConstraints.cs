using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Limits where the player may place units to one cell and, if <paramref name="Card"/> isn't null, to one card.
/// </summary>
public sealed record PlacementConstraints(Coords Coords, Cards? Card = null)
{
    public bool IsValid(SquadUnit unit) => (Card == null || Card == unit.Card) && IsValid(unit.Coords);

    public bool IsValid(Coords coords) => coords == Coords;
}
