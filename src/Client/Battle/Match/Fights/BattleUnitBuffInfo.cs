using Kesh.Simulation.Buffs;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>A buff that was added to its target or removed from it.</summary>
public readonly record struct BattleUnitBuffInfo(Buff Buff);
