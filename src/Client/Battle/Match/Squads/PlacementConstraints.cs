using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Allows the player to drop units only on one cell, and to point out only this cell to their partner. If
/// <paramref name="Card"/> isn't null, they can drop only units of that card.
/// </summary>
public sealed record PlacementConstraints(Coords Coords, Cards? Card = null)
{
    public bool IsValid(SquadUnit unit) => (Card == null || Card == unit.Card) && IsValid(unit.Coords);

    public bool IsValid(Coords coords) => coords == Coords;
}
