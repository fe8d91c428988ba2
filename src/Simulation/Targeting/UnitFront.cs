using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The two ends of a group in a column: the lowest and the highest position of a unit that can be attacked. If the
/// whole group is ahead of an enemy, the unit at one of the ends is the nearest to it. In an empty group,
/// <see cref="Lowest"/> is greater than <see cref="Highest"/>.
/// </summary>
internal struct UnitFront
{
    /// <summary>
    /// Whether there is a unit to attack, and rounding can't make a unit at another position seem as near as the one at
    /// an end.
    /// </summary>
    public bool IsClear;

    public float Lowest;
    public float Highest;
    public BattleUnit? AtLowest;
    public BattleUnit? AtHighest;

    /// <summary>The last unit that can be attacked, in the order of the fight's list.</summary>
    public BattleUnit? Last;
    public float LastPlace;

    /// <summary>
    /// Whether the whole group is ahead of an attacker at this position. Always false if <see cref="IsClear"/> is
    /// false.
    /// </summary>
    public readonly bool IsAhead(float place, bool isUp) => IsClear && (isUp ? Lowest >= place : Highest <= place);
}
