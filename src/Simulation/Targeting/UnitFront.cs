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

    /// <summary>The last one of the list: his place there, and on the field.</summary>
    public int LastOrder;
    public float LastPlace;

    public float LowestBulletTarget;
    public float HighestBulletTarget;
}
