using Kesh.Simulation.Buffs;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>A buff came to its target, or left it.</summary>
public readonly record struct BattleUnitBuffInfo(Buff Buff);
