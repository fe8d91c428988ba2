using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>What the event that led to a buff knew. Everything may be missing.</summary>
public sealed class BuffContext
{
    public Coords LogicCoords { get; private set; }

    public LogicPoint LogicPosition { get; internal set; }

    /// <summary>The other unit of the event: the damaged enemy, the killer, whoever hit the castle.</summary>
    public BattleUnit? Interactor { get; private set; }

    /// <summary>Whom the talent chose.</summary>
    internal List<BattleUnit> Targets { get; } = new(8);

    /// <summary>Groups of a removed buff.</summary>
    public int[]? BuffGroups { get; private set; }

    /// <summary>Stands in for the caster's level.</summary>
    public int? CasterLevelIndex { get; internal init; }

    /// <summary>Buffs and casts that may still ask it something.</summary>
    internal int Holders { get; set; }

    /// <summary>Describes what happened to a unit, in place of whatever stood here.</summary>
    internal void Describe(BattleUnit unit, BattleUnit? interactor, int[]? buffGroups)
    {
        LogicCoords = unit.LogicCoords;
        LogicPosition = unit.LogicPosition;
        Interactor = interactor;
        BuffGroups = buffGroups;
    }

    internal void Clear()
    {
        LogicCoords = default;
        LogicPosition = default;
        Interactor = null;
        Targets.Clear();
        BuffGroups = null;
    }
}
