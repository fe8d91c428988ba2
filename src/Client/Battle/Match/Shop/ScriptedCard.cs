using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>
/// A card that a scripted battle deals to a player. The cell is only a suggestion and may have no value.
/// </summary>
public readonly record struct ScriptedCard(int CardId, int LevelIndex, Coords Coords);
