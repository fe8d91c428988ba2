using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>
/// A mob, which is a unit without a player, at the start of a round. It is either new or comes from the previous round
/// (<see cref="FightSim.GetMobs"/>).
/// </summary>
/// <param name="SpecialCellId">Id of the SpecialCells record that defines the mob.</param>
/// <param name="Coords">The mob's cell as Blue sees the field.</param>
public readonly record struct PlacedMob(int SpecialCellId, Coords Coords)
{
    /// <summary>The mob's id in the battle; 0 if it should get the next free one.</summary>
    public int UniqId { get; init; }

    /// <summary>The mob's state at the end of the previous round; null for a new mob.</summary>
    public MobCondition? Condition { get; init; }
}

/// <summary>The state that a mob keeps from one round to the next.</summary>
/// <param name="Hp">Remaining hit points.</param>
/// <param name="FullHp">
/// Full hit points, buffs included. The next round keeps the ratio of <paramref name="Hp"/> to this value, not the
/// number of hit points.
/// </param>
/// <param name="AliveSubunits">Number of figures that are still alive.</param>
/// <param name="LastBattleCryFrame">Frame in which the previous round's battle cries ended.</param>
/// <param name="Cooldowns">
/// For each of the card's cooldown talents, in order: the number of casts left, and the time until the next cast in
/// seconds.
/// </param>
public sealed record MobCondition(
    int Hp, int FullHp, int AliveSubunits, int LastBattleCryFrame, (int Limit, float Timer)[] Cooldowns);
