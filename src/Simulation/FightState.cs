using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Talents;
using Kesh.Simulation.Targeting;
using Kesh.Simulation.Units;
using Kesh.Simulation.Watching;

namespace Kesh.Simulation;

/// <summary>
/// What the parts of one running fight share: its lists, its services, and what happens in one part and concerns others.
/// </summary>
internal sealed class FightState
{
    /// <summary>Checks that need not come every frame run on frames divisible by this.</summary>
    public const int SlowTickFrames = 10;

    public FightState(FightInput input, IFightEvents events)
    {
        Input = input;
        Events = events;
        Random = new FightRandom(unchecked((input.Seed * 31) + input.RoundIndex));
        LastSpawnedUnitId = input.LastSpawnedUnitId;
        BlueCastleHp = input.BlueCastleHp;
        RedCastleHp = input.RedCastleHp;
        Columns = new(Units, Field.Cols);
        Targets = new(this);
        Predicates = new(this);
        Talents = new(this);
        BulletManager = new(this);
        Combat = new(this);
        Timers = new(this);
        Faults = new(this);
        Buffs = new(this);
    }

    /// <summary>A castle was hit, by this unit.</summary>
    public event Action<BattleUnit>? CastleDamaged;

    public FightInput Input { get; }

    public IFightEvents Events { get; }

    public FightContent Content => Input.Content;

    public FieldGeometry Field => Input.Field;

    public FightRandom Random { get; }

    public int Frame { get; set; }

    public bool SparesBlueUnits { get; set; }

    public int BlueCastleHp { get; set; }

    public int RedCastleHp { get; set; }

    /// <summary>Everybody in the fight: Blue, Red, mobs, then who joined. Every step goes through them in this order.</summary>
    public List<BattleUnit> Units { get; } = [];

    /// <summary>Made in this frame; they join at its end.</summary>
    public List<BattleUnit> SpawnedUnits { get; } = new(16);

    /// <summary>In the order of their ids.</summary>
    public List<BattleUnit> Mobs { get; } = [];

    public List<BattleUnit> DeadMobs { get; } = [];

    /// <summary>The dead whose end is still being shown.</summary>
    public List<BattleUnit> FadingUnits { get; } = new(64);

    public List<BattleBullet> Bullets { get; } = new(64);

    /// <summary>Ids of units that may be moved in the next preparation.</summary>
    public List<int> BreakStationaryUnits { get; } = new(16);

    public int LastSpawnedUnitId { get; private set; }

    public UnitColumns Columns { get; }

    public BattleTargetManager Targets { get; }

    public PredicateManager Predicates { get; }

    public TalentManager Talents { get; }

    public BulletManager BulletManager { get; }

    public CombatManager Combat { get; }

    public FightTimers Timers { get; }

    public FightFaults Faults { get; }

    /// <summary>The buff whose effects are at work: what is applied meanwhile follows from it.</summary>
    public Buff? RunningBuff { get; set; }

    public UnitListPool Lists { get; } = new();

    public BuffPool Buffs { get; }

    /// <summary>Why the round should be ended, once it should.</summary>
    public AbortReason? AbortReason { get; set; }

    /// <summary>Reflected damage is being dealt.</summary>
    public bool IsReflecting { get; set; }

    public int NextSpawnedUnitId() => ++LastSpawnedUnitId;

    /// <summary>The cell around a position; it has no value where a living mob is in the way.</summary>
    public Coords GetCoordsByLogic(in LogicPoint position)
    {
        var cell = Field.GetCoordsByLogic(position);
        foreach (var mob in Mobs)
        {
            if (mob.LogicCoords.Row == cell.Row
                && mob.LogicCoords.Col == cell.Col
                && mob.Hp > 0
                && mob.Card.Type != CardType.Device)
            {
                return cell with { HasValue = false };
            }
        }

        return cell;
    }

    /// <summary>The same, pulled back onto the field.</summary>
    public Coords GetCoordsOnField(LogicPoint position)
    {
        var cell = GetCoordsByLogic(position);
        return cell with
        {
            Row = int.Clamp(cell.Row, 0, Field.Rows - 1),
            Col = int.Clamp(cell.Col, 0, Field.Cols - 1),
        };
    }

    /// <summary>The upper rating of the league that a player of the battle has reached; none for a stranger.</summary>
    public int? FindLeagueRating(int playerId)
    {
        foreach (var player in Input.Players)
        {
            if (player.PlayerId == playerId)
            {
                var highest = int.MinValue;
                var reached = int.MaxValue;
                foreach (var league in Content.Leagues)
                {
                    highest = int.Max(highest, league.Rating);
                    reached = league.Rating >= player.RatingMax ? int.Min(reached, league.Rating) : reached;
                }

                return int.Min(reached, highest);
            }
        }

        return null;
    }

    /// <summary>Gives a unit its picture, where somebody watches.</summary>
    public void ShowUnit(BattleUnit unit)
    {
        unit.SafeView = Events.CreateView(unit) as GuardedView;
        unit.PlayIdleAnimation();
    }

    /// <param name="fx">For a unit of the viewer's side, and for an opponent's.</param>
    /// <param name="side">Whose side decides.</param>
    /// <param name="at">Where it is shown.</param>
    public void PlaceFx(FxPaths fx, BattleUnit side, BattleUnit at)
    {
        if (!fx.IsEmpty)
        {
            Events.PlaceFx(fx, side, at);
        }
    }

    public void OnUnitDamage(in BattleUnitDamageInfo info)
    {
        Events.UnitDamaged(info);
        if (info.Receiver is null)
        {
            CastleDamaged?.Invoke(info.Attacker!);
        }
    }

    public void OnSubUnitDeath(in BattleSubUnitDeathInfo info)
    {
        Events.SubUnitDied(info);
        Talents.OnBattleSubUnitDeath(info);
    }

    /// <summary>Puts a unit down somewhere else, without a way between.</summary>
    /// <param name="prevCol">The column that it leaves.</param>
    public void Jump(BattleUnit unit, Coords cell, LogicPoint position, int prevCol)
    {
        unit.MoveTo(cell, position);
        unit.LogicTargetCoords = unit.LogicTargetCoords with { Col = cell.Col };
        unit.SafeView?.Jump();
        if (prevCol != cell.Col)
        {
            OnUnitChangeCol(new(unit, prevCol));
        }
    }

    public void OnUnitChangeCol(in UnitChangeColInfo info)
    {
        Events.UnitChangedColumn(info);
        Talents.OnUnitChangeCol(info);
    }

    public void OnBuffRemoved(Buff buff)
    {
        Events.BuffRemoved(buff);
        Talents.OnBuffRemoved(buff);
    }
}
