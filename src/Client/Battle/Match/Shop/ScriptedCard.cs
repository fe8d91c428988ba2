using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Shop;

/// <summary>A card that a scripted fight deals, and the cell where it goes.</summary>
public readonly record struct ScriptedCard(int CardId, int LevelIndex, Coords Coords);
