using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The ends of a group of units. An enemy that has the whole group ahead of it meets the unit at one end first. If the
/// group is empty, its lowest place is above its highest.
/// </summary>
internal struct UnitFront
{
    /// <summary>
    /// Whether the group has a unit that can be attacked, and no other is so close to an end that rounding could make
    /// both equally near.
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
