using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>What the event that led to a buff knew. Everything may be missing.</summary>
public sealed class BuffContext
{
    public Coords LogicCoords { get; init; }

    public LogicPoint LogicPosition { get; init; }

    /// <summary>The other unit of the event: the damaged enemy, the killer, whoever hit the castle.</summary>
    public BattleUnit? Interactor { get; init; }

    /// <summary>Whom the talent chose.</summary>
    public BattleUnit[]? Targets { get; internal set; }

    /// <summary>Groups of a removed buff.</summary>
    public int[]? BuffGroups { get; init; }

    /// <summary>Stands in for the caster's level.</summary>
    public int? CasterLevelIndex { get; init; }

    internal static BuffContext Create(BattleUnit unit, BattleUnit? interactor = null, int[]? buffGroups = null) => new()
    {
        LogicCoords = unit.LogicCoords,
        LogicPosition = unit.LogicPosition,
        Interactor = interactor,
        BuffGroups = buffGroups,
    };
}
