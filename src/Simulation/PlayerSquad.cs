using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <param name="Team">The player's side.</param>
/// <param name="Order">His place on that side, from 0.</param>
/// <param name="Units">His cards, in the order of his records.</param>
public sealed record PlayerSquad(Team Team, int Order, IReadOnlyList<PlacedUnit> Units);
