using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>A mob at the start of a round: new, or as it left the last one (<see cref="FightSim.GetMobs"/>).</summary>
/// <param name="SpecialCellId">The special cell that it stands on.</param>
/// <param name="Coords">In the logic frame.</param>
public readonly record struct PlacedMob(int SpecialCellId, Coords Coords)
{
    /// <summary>0 takes the next free id.</summary>
    public int UniqId { get; init; }

    /// <summary>None: a mob that hasn't fought yet.</summary>
    public MobCondition? Condition { get; init; }
}

/// <summary>What a mob carries from round to round.</summary>
/// <param name="Hp">Hit points left.</param>
/// <param name="FullHp">Of so many, buffs included; the share counts in the next round.</param>
/// <param name="AliveSubunits">Figures left.</param>
/// <param name="LastBattleCryFrame">The end of the battle cries in the last round.</param>
/// <param name="Cooldowns">Casts and seconds left, in the order of its card's cooldown talents.</param>
public sealed record MobCondition(
    int Hp, int FullHp, int AliveSubunits, int LastBattleCryFrame, (int Limit, float Timer)[] Cooldowns);
