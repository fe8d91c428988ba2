using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>
/// A card that a tutorial battle deals to a player, and a cell for it. If the cell has no value, the game chooses one.
/// </summary>
public readonly record struct ScriptedCard(int CardId, int LevelIndex, Coords Coords);
