using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>What is known about the event that led to a buff. Some values may be missing.</summary>
public sealed class BuffContext
{
    public Coords LogicCoords { get; private set; }

    public LogicPoint LogicPosition { get; internal set; }

    /// <summary>
    /// The other unit in the event, such as the damaged enemy, the killer, or the unit that hit a castle.
    /// </summary>
    public BattleUnit? Interactor { get; private set; }

    /// <summary>The targets of the latest talent that was cast in response to the event.</summary>
    internal List<BattleUnit> Targets { get; } = new(8);

    /// <summary>Groups of the buff that a unit has lost; null if the event wasn't the loss of a buff.</summary>
    public int[]? BuffGroups { get; private set; }

    /// <summary>
    /// Level index that replaces the caster's in the buff's values; null to use the caster's. It is always null,
    /// because nothing sets it.
    /// </summary>
    public int? CasterLevelIndex { get; internal init; }

    /// <summary>Number of buffs, casts and callers that still need the context.</summary>
    internal int Holders { get; set; }

    /// <summary>Fills the context with an event to which a unit reacts.</summary>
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
