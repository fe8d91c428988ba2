using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Watching;

namespace Kesh.Simulation.Units;

/// <summary>
/// A unit in one round's fight: a placed card, a unit spawned during the fight, or a mob. This file holds its identity,
/// place and state. The files beside it hold how it moves, attacks, takes damage and casts talents.
/// </summary>
public sealed partial class BattleUnit
{
    /// <summary>Frame number that means "never yet". It is earlier than any frame of a fight.</summary>
    internal const int Never = -32768;

    private readonly FightState _fight;
    private readonly UnitChannels _channels = new();
    private string? _code;

    internal BattleUnit(FightState fight, CardDef card, in BattleUnitInitConf conf)
    {
        _fight = fight;
        Card = card;
        UniqId = conf.UniqId;
        OwnerId = conf.OwnerId;
        Team = conf.Team;
        OriginalTeam = conf.Team;
        Source = conf.Source;
        LevelIndex = conf.LevelIndex;
        SummonRoundIndex = conf.SummonRoundIndex;
        SpecialCellId = conf.SpecialCellId;
        IsStationary = conf.IsStationary;
        Generation = conf.Generation;
        IsSelfPlayerUnit = conf.IsSelfPlayerUnit;
        BuffCount = conf.BuffCount;
        OwnBuffCount = conf.OwnBuffCount;
        BuffFactor = conf.BuffFactor;
        AliveSubunits = card.SubunitsNumber;
        BuffHolder = new BuffHolder(fight, this);

        BaseParams = new(
            Rounding.Floor(BuffFactor * card.HpAt(LevelIndex)),
            Rounding.Floor(BuffFactor * card.DamageAt(LevelIndex)),
            card.Speed,
            1f / card.AttackCooldown);
        _cachedParams = BaseParams;
        Hp = BaseParams.Hp;

        State = BattleUnitStatesE.Spawn;
        TriggerData.LastState = BattleUnitStatesE.None;
        foreach (var talent in card.Talents)
        {
            AddTalent(talent);
            InitTalent(talent);
        }
    }

    public CardDef Card { get; }

    public int UniqId { get; }

    /// <summary>Id of the player to whom the unit belongs; -1 for a mob and for units that it has spawned.</summary>
    public int OwnerId { get; }

    /// <summary>The side for which the unit fights. A charm changes it.</summary>
    public Team Team { get; internal set; }

    public Team OriginalTeam { get; }

    public UnitSource Source { get; }

    public int LevelIndex { get; }

    public int SummonRoundIndex { get; }

    /// <summary>Id of the content record that defines the mob, a "special cell"; 0 if the unit isn't a mob.</summary>
    public int SpecialCellId { get; }

    /// <summary>
    /// Whether the unit, or the one that spawned it, counts as placed in an earlier round. Always true for mobs.
    /// </summary>
    public bool IsStationary { get; }

    /// <summary>
    /// Whether Blue's first player placed the unit; false for spawned units. Conditions of talents use this to tell the
    /// units of Blue's two players apart.
    /// </summary>
    public bool IsSelfPlayerUnit { get; }

    /// <summary>Number of cards that strengthen the unit. Spawned units inherit it.</summary>
    public int BuffCount { get; }

    /// <summary>Number of the owner's cards that strengthen the unit. Spawned units inherit it.</summary>
    public int OwnBuffCount { get; }

    /// <summary>
    /// Factor by which the cards that strengthen the unit change its hit points and damage; 1 changes nothing. Spawned
    /// units inherit it.
    /// </summary>
    public float BuffFactor { get; }

    public BattleUnitStatesE State { get; private set; }

    /// <summary>The cell in which the unit stands.</summary>
    public Coords LogicCoords
    {
        get;
        internal set
        {
            if (value.Col != field.Col)
            {
                _fight.Columns.Invalidate();
            }

            field = value;
        }
    }

    /// <summary>The cell at the enemy's castle towards which the unit walks; for a mob, its own cell.</summary>
    public Coords LogicTargetCoords { get; internal set; }

    public LogicPoint LogicPosition { get; internal set; }

    /// <summary>
    /// Direction in which the unit walks and attacks; normally up for Blue and for mobs, and down for Red.
    /// </summary>
    public LogicPoint LogicDirection { get; internal set; }

    /// <summary>Position that the unit reaches with its planned step; null if no step is planned.</summary>
    public LogicPoint? NextLogicPosition { get; internal set; }

    /// <summary>Current speed in field units per second, with all modifiers.</summary>
    public float Speed { get; private set; }

    public bool IsRunning { get; private set; }

    public bool IsCharmed { get; internal set; }

    public int StartWalkingFrame { get; private set; }

    /// <summary>Number of units of the same side that want the same attack point and are closer to it.</summary>
    public int SamePositionUnitsCount { get; internal set; }

    /// <summary>
    /// Distance to the place from which the unit could attack, in field units. It depends on the enemy ahead that comes
    /// last in the fight's list, or on the castle if no enemy is ahead.
    /// </summary>
    public float NextAttackDistance { get; internal set; }

    /// <summary>Position along the column where the unit wants to stand to attack.</summary>
    internal float AttackPoint => LogicPosition.Y + (LogicDirection.Y * NextAttackDistance);

    public int LastSpawnFrame { get; internal set; }

    public int LastBattleCryFrame { get; internal set; }

    /// <summary>
    /// First frame in which the unit may attack, touch other units and cast talents that have a cooldown.
    /// </summary>
    public int StartFightFrame { get; internal set; }

    public BattleUnitTriggerData TriggerData { get; } = new();

    public BuffHolder BuffHolder { get; }

    /// <summary>The unit's view; null if it isn't shown.</summary>
    public IUnitView? View => SafeView?.View;

    /// <summary>
    /// Short name for logs and the tutorial: the first three letters of the card's technical name and the id, such as
    /// ARC007.
    /// </summary>
    public string Code => _code ??= MakeCode(Card.TechnicalName, UniqId);

    public bool IsWalking => State == BattleUnitStatesE.Movement && IsChannelAllow(BattleUnitChannelsE.Walk);

    public bool IsAttackingCastle => State == BattleUnitStatesE.Attack && AttackTarget is null;

    public bool IsAttackingEnemy => State == BattleUnitStatesE.Attack && AttackTarget is not null;

    /// <summary>
    /// Wrapper through which the fight calls the unit's view; null if the unit isn't shown. It catches and logs the
    /// view's exceptions.
    /// </summary>
    internal GuardedView? SafeView { get; set; }

    /// <summary>Generation of the unit: 0 for a placed unit, 1 for a unit that it has spawned, and so on.</summary>
    internal int Generation { get; }

    /// <summary>
    /// One bit for each disabled channel. It is copied from <see cref="UnitChannels"/>, because it is read very often.
    /// </summary>
    internal uint DisabledChannels { get; private set; }

    internal event Action? StateChanged;

    public static string MakeCode(string technicalName, int uniqId) =>
        $"{technicalName[..int.Min(3, technicalName.Length)]}{uniqId:000}".ToUpperInvariant();

    public bool IsChannelAllow(BattleUnitChannelsE channel) => (DisabledChannels & (1u << (int)channel)) == 0;

    public override string ToString() => $"{Code} {State} {Hp}/{FullHp} at {LogicPosition.X:0.###}:{LogicPosition.Y:0.###}";

    /// <summary>Called in the first frame of the round. Units that are spawned later don't get this call.</summary>
    internal void RoundInit()
    {
        LastAttackFrame = Never;
        LastTalentFrame = Never;
        _startAttackFrame = Never;
        _impactAttackFrame = Never;
        StartWalkingFrame = Never;
        StartFightFrame = Never;
        LastSpawnFrame = LogicFrames.FromSeconds(0.5f);
        BulletOffsetCounter = 0;
    }

    /// <summary>
    /// Does the unit's own work in a frame. The speed is calculated before the buffs are updated, so
    /// <see cref="Speed"/> follows them one frame later.
    /// </summary>
    internal void Tick(int frame)
    {
        CalcSpeed();
        BuffHolder.Tick(frame);
        if (SafeView is { } view)
        {
            view.UpdateFx();
            FixAnimation(view);
        }
    }

    /// <summary>Removes all buffs and lasting visual effects, and ends the animation of an attack or talent.</summary>
    internal void Clear()
    {
        SafeView?.EndAnimation(AnimationPurpose.Attack);
        SafeView?.EndAnimation(AnimationPurpose.Talent);
        BuffHolder.Clear();
        IdleAnimation.Clear();
        WalkAnimation.Clear();
        RunAnimation.Clear();
        AttackAnimation.Clear();
        SafeView?.ClearFx();
    }

    internal void Dispose()
    {
        Clear();
        SafeView?.Release();
        SafeView = null;
    }
}
