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
/// The state and services that the parts of a running fight share. It also passes on events that concern several parts.
/// </summary>
internal sealed class FightState
{
    /// <summary>
    /// Interval of the checks that aren't needed in every frame, in frames. They run when the frame's number is
    /// divisible by this value.
    /// </summary>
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
    }

    /// <summary>Raised when a unit has hit a castle.</summary>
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

    /// <summary>
    /// All units in the fight: first Blue's squad, then Red's, then mobs, then units that joined later. They act in
    /// this order.
    /// </summary>
    public List<BattleUnit> Units { get; } = [];

    /// <summary>Units that were created in this frame. They join the fight at the end of the frame.</summary>
    public List<BattleUnit> SpawnedUnits { get; } = new(16);

    /// <summary>Mobs that haven't died.</summary>
    public List<BattleUnit> Mobs { get; } = [];

    public List<BattleUnit> DeadMobs { get; } = [];

    /// <summary>Dead units whose death is still being shown.</summary>
    public List<BattleUnit> FadingUnits { get; } = new(64);

    public List<BattleBullet> Bullets { get; } = new(64);

    /// <summary>Ids of units that their owners may move in the next preparation.</summary>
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

    /// <summary>
    /// The buff whose effects are running, or null. Buffs that are applied meanwhile count as its consequences.
    /// </summary>
    public Buff? RunningBuff { get; set; }

    public UnitListPool Lists { get; } = new();

    /// <summary>Why the round should be ended early; null if there is no reason to.</summary>
    public AbortReason? AbortReason { get; set; }

    /// <summary>Whether reflected damage is being dealt. It isn't reflected a second time.</summary>
    public bool IsReflecting { get; set; }

    public int NextSpawnedUnitId() => ++LastSpawnedUnitId;

    /// <summary>
    /// Returns the cell at a position. Its <see cref="Coords.HasValue"/> is false if a living mob other than a device
    /// occupies the cell.
    /// </summary>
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

    /// <summary>
    /// Like <see cref="GetCoordsByLogic"/>, but replaces a cell outside the field with the nearest one on it.
    /// </summary>
    public Coords GetCoordsOnField(LogicPoint position)
    {
        var cell = GetCoordsByLogic(position);
        return cell with
        {
            Row = int.Clamp(cell.Row, 0, Field.Rows - 1),
            Col = int.Clamp(cell.Col, 0, Field.Cols - 1),
        };
    }

    /// <summary>
    /// Returns the highest rating that belongs to the league that a player has reached; null if the player isn't in the
    /// battle.
    /// </summary>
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

    /// <summary>Creates the unit's view if the fight is being watched, and starts its idle animation.</summary>
    public void ShowUnit(BattleUnit unit)
    {
        unit.SafeView = Events.CreateView(unit) as GuardedView;
        unit.PlayIdleAnimation();
    }

    /// <param name="side">Unit whose side decides which effect is shown.</param>
    /// <param name="at">Unit where the effect is shown.</param>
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

    /// <summary>Moves a unit to another place without walking.</summary>
    /// <param name="prevCol">Column from which the unit comes.</param>
    public void Jump(BattleUnit unit, Coords cell, LogicPoint position, int prevCol, Buff by)
    {
        unit.MoveTo(cell, position);
        unit.LogicTargetCoords = unit.LogicTargetCoords with { Col = cell.Col };
        unit.SafeView?.Jump();
        Events.UnitJumped(unit, by);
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
