using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <param name="Order">The player's seat on their side, counted from 0.</param>
/// <param name="Units">The player's units, in the order of the battle's shared state.</param>
public sealed record PlayerSquad(Team Team, int Order, IReadOnlyList<PlacedUnit> Units);
