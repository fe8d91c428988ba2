using Kesh.Simulation.Units;

namespace Kesh.Simulation.Targeting;

/// <summary>
/// The ends of a group: those whom an enemy who has all of them before him meets first, and the last one of the list.
/// Where nobody stands, the lowest place lies above the highest.
/// </summary>
internal struct UnitFront
{
    /// <summary>Somebody can be attacked, and no other one stands so close to an end that he could seem as near.</summary>
    public bool IsClear;

    public float Lowest;
    public float Highest;
    public BattleUnit? AtLowest;
    public BattleUnit? AtHighest;

    /// <summary>The last one of the fight's list.</summary>
    public BattleUnit? Last;
    public float LastPlace;

    /// <summary>Whether all of the group stand before a unit that looks up or down: whoever faces them meets the same ones.</summary>
    public readonly bool IsAhead(float place, bool isUp) => IsClear && (isUp ? Lowest >= place : Highest <= place);
}
