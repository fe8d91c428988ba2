using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// All that a round's fight depends on. It holds nothing of whoever looks at it: every machine of a battle builds the
/// same one, whichever side its player is on, and so comes to the same end.
/// </summary>
public sealed record FightInput
{
    public required FightContent Content { get; init; }

    public required FieldGeometry Field { get; init; }

    /// <summary>The room's seed.</summary>
    public int Seed { get; init; }

    public int RoundIndex { get; init; }

    /// <summary>For draws that all machines share; made from seed and round when none is given.</summary>
    public FightRandom? Random { get; init; }

    /// <summary>The squads of each side's players, by their order in the room, each in the order of its records.</summary>
    public IReadOnlyList<PlacedUnit> Blue { get; init; } = [];

    public IReadOnlyList<PlacedUnit> Red { get; init; } = [];

    public IReadOnlyList<PlacedMob> Mobs { get; init; } = [];

    /// <summary>The last id given to a mob or to a unit made in a fight; ids run on through the whole battle.</summary>
    public int LastSpawnedUnitId { get; init; }

    public int BlueCastleHp { get; init; } = 1;

    public int RedCastleHp { get; init; } = 1;

    public FightSpeed Speed { get; init; } = new();

    /// <summary>None: nobody gives a fight up.</summary>
    public AbortRules? Abort { get; init; }

    /// <summary>Talents of the run's modifiers, cast when the fight starts.</summary>
    public IReadOnlyList<TalentDef> ModifierTalents { get; init; } = [];

    /// <summary>Needed where a talent asks what a player has unlocked.</summary>
    public IReadOnlyList<FightPlayer> Players { get; init; } = [];

    /// <summary>For trying things out: Blue's units take no damage.</summary>
    public bool SpareBlueUnits { get; init; }

    /// <summary>
    /// With the squads of all players, in whatever order a machine came to know them: their seats put them in order.
    /// </summary>
    public FightInput With(IEnumerable<PlayerSquad> squads)
    {
        var bySeat = squads.OrderBy(squad => squad.Order).ToList();
        return this with { Blue = Join(Team.Blue), Red = Join(Team.Red) };

        PlacedUnit[] Join(Team team) =>
        [
            .. from squad in bySeat
               where squad.Team == team
               from unit in squad.Units
               select unit with { IsTeammateUnit = squad.Order != 0 },
        ];
    }
}

/// <param name="Team">The player's side.</param>
/// <param name="Order">His place on that side, from 0.</param>
/// <param name="Units">His cards, in the order of his records.</param>
public sealed record PlayerSquad(Team Team, int Order, IReadOnlyList<PlacedUnit> Units);

/// <summary>A card on its owner's half.</summary>
/// <param name="UniqId">The unit's id in the battle.</param>
/// <param name="CardId">Its card.</param>
/// <param name="Coords">Its cell as its owner sees it: row 0 is the back row, column 0 at his left.</param>
public readonly record struct PlacedUnit(int UniqId, int CardId, Coords Coords)
{
    public int LevelIndex { get; init; }

    public int OwnerId { get; init; }

    /// <summary>Whether the owner is the second player of his side.</summary>
    public bool IsTeammateUnit { get; init; }

    /// <summary>Placed in an earlier round.</summary>
    public bool IsStationary { get; init; }

    /// <summary>The round in which it was placed first.</summary>
    public int SummonRoundIndex { get; init; }
}

public readonly record struct FightPlayer(int PlayerId, int RatingMax);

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
