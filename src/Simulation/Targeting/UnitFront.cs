using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The units at the two ends of a group in a column, counting only units that can be attacked. One of the two is the
/// nearest target for an enemy that has the whole group ahead of it. If no unit can be attacked, <see cref="Lowest"/>
/// is greater than <see cref="Highest"/>.
/// </summary>
internal struct UnitFront
{
    /// <summary>
    /// Whether the ends show which unit is the nearest. False if there is no unit to attack, or if another unit is
    /// almost level with an end, because rounding could hide the difference.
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
