using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>What is known about the event that led to a buff. Some values may be missing.</summary>
public sealed class BuffContext
{
    public Coords LogicCoords { get; internal init; }

    public LogicPoint LogicPosition { get; internal init; }

    /// <summary>
    /// The other unit in the event, such as the damaged enemy, the killer, or the unit that hit a castle.
    /// </summary>
    public BattleUnit? Interactor { get; internal init; }

    /// <summary>The targets of the latest talent that was cast in response to the event.</summary>
    internal List<BattleUnit> Targets { get; } = [];

    /// <summary>Groups of the buff that a unit has lost; null if the event wasn't the loss of a buff.</summary>
    public int[]? BuffGroups { get; internal init; }

    /// <summary>
    /// Level index that replaces the caster's in the buff's values; null to use the caster's. It is always null,
    /// because nothing sets it.
    /// </summary>
    public int? CasterLevelIndex { get; internal init; }
}
