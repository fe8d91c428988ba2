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
    /// Whether the ends can be used to find the nearest unit. They can't if there is no unit to attack, or if a unit at
    /// another position is so close to an end that rounding could make both seem equally near.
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
