using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>A card that a tutorial battle deals to a player, and the cell where it must be placed.</summary>
public readonly record struct ScriptedCard(int CardId, int LevelIndex, Coords Coords);
