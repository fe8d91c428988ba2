using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The lowest and the highest unit of a group that can be attacked. If the whole group is ahead of an enemy, one of
/// these two is the nearest to it. In an empty group, <see cref="Lowest"/> is greater than <see cref="Highest"/>.
/// </summary>
internal struct UnitFront
{
    /// <summary>
    /// Whether a target can be chosen by looking only at the two ends. This isn't possible if the group has no unit to
    /// attack, or if another unit is so close to an end that, after rounding, both may seem equally near.
    /// </summary>
    public bool IsClear;

    public float Lowest;
    public float Highest;
    public BattleUnit? AtLowest;
    public BattleUnit? AtHighest;

    /// <summary>The last unit that can be attacked, in the order of the fight's list.</summary>
    public BattleUnit? Last;
    public float LastPlace;

    /// <summary>Whether the whole group is ahead of a unit at this place that faces up or down.</summary>
    public readonly bool IsAhead(float place, bool isUp) => IsClear && (isUp ? Lowest >= place : Highest <= place);
}
