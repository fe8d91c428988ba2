using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Targeting;
using Kesh.Simulation.Watching;

namespace Kesh.Simulation.Units;

/// <summary>
/// One fighter of a round: a placed card, a unit spawned on the way, or a mob. This file has who and where it
/// is; what it does, deals, takes and casts stands beside it.
/// </summary>
public sealed partial class BattleUnit
{
    /// <summary>Before any frame that a fight can reach: "never yet".</summary>
    internal const int Never = -32768;

    private readonly FightState _fight;
    private readonly UnitChannels _channels = new();
    private Coords _logicCoords;
    private Team _team;
    private string? _code;
    private bool _isTriggerDataClear;

    internal BattleUnit(FightState fight, CardDef card, in BattleUnitInitConf conf)
    {
        _fight = fight;
        Card = card;
        UniqId = conf.UniqId;
        OwnerId = conf.OwnerId;
        _team = conf.Team;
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

    /// <summary>The player it belongs to; −1 for a mob.</summary>
    public int OwnerId { get; }

    /// <summary>The side it fights for. A charm changes it.</summary>
    public Team Team
    {
        get => _team;
        internal set
        {
            _team = value;
            Side = null;
            TargetFoundAt = 0;
            _fight.Columns.Invalidate();
        }
    }

    public Team OriginalTeam { get; }

    public UnitSource Source { get; }

    public int LevelIndex { get; }

    public int SummonRoundIndex { get; }

    /// <summary>The special cell of a mob, 0 otherwise.</summary>
    public int SpecialCellId { get; }

    /// <summary>Placed in an earlier round.</summary>
    public bool IsStationary { get; }

    /// <summary>Placed by the player of the reference seat himself: Blue, the first of his side.</summary>
    public bool IsSelfPlayerUnit { get; }

    /// <summary>Strengthened areas that cover its cell, and those of them from its owner's own cards.</summary>
    public int BuffCount { get; }

    public int OwnBuffCount { get; }

    /// <summary>Factor of hit points and damage from the neighbours.</summary>
    public float BuffFactor { get; }

    public BattleUnitStatesE State { get; private set; }

    /// <summary>The cell it stands in.</summary>
    public Coords LogicCoords
    {
        get => _logicCoords;
        internal set
        {
            if (value.Col != _logicCoords.Col)
            {
                Side = null;
                TargetFoundAt = 0;
                _fight.Columns.Invalidate();
            }

            _logicCoords = value;
        }
    }

    /// <summary>The cell at the castle that it walks to.</summary>
    public Coords LogicTargetCoords
    {
        get;
        internal set
        {
            field = value;
            TargetFoundAt = 0;
            FindCastleLine();
        }
    }

    public LogicPoint LogicPosition { get; internal set => Change(ref field, value); }

    /// <summary>Up for Blue, down for Red.</summary>
    public LogicPoint LogicDirection
    {
        get;
        internal set
        {
            Change(ref field, value);
            FindCastleLine();
        }
    }

    /// <summary>The far edge of the field, where it hits the enemy's castle.</summary>
    internal float CastleLine { get; private set; }

    /// <summary>Where its step of this frame leads.</summary>
    public LogicPoint? NextLogicPosition { get; internal set; }

    /// <summary>Field units a second, with everything that speeds it up or slows it down.</summary>
    public float Speed { get; private set; }

    public bool IsRunning { get; private set; }

    public bool IsCharmed { get; internal set; }

    public int StartWalkingFrame { get; private set; }

    /// <summary>Units of its side that queue in front of it on the same attack point.</summary>
    public int SamePositionUnitsCount
    {
        get;
        internal set
        {
            if (value != field)
            {
                field = value;
                TargetFoundAt = 0;
            }
        }
    }

    /// <summary>How far it still has to walk before it can attack.</summary>
    public float NextAttackDistance
    {
        get;
        internal set
        {
            var isSame = value.Equals(field);
            field = value;
            if (!isSame)
            {
                _fight.Columns.OnQueueChanged(this);
            }
        }
    }

    /// <summary>Where along its column it wants to stand to attack.</summary>
    internal float AttackPoint => LogicPosition.Y + (LogicDirection.Y * NextAttackDistance);

    public int LastSpawnFrame { get; internal set; }

    public int LastBattleCryFrame { get; internal set; }

    /// <summary>The first frame in which it may attack, collide and cast by itself.</summary>
    public int StartFightFrame { get; internal set; }

    public BattleUnitTriggerData TriggerData
    {
        get
        {
            _isTriggerDataClear = false;
            return field;
        }
    }
    = new();

    public BuffHolder BuffHolder { get; }

    /// <summary>Its picture, where there is one.</summary>
    public IUnitView? View => SafeView?.View;

    /// <summary>Short name for logs: three letters of the card and the id, such as ARC007.</summary>
    public string Code => _code ??= MakeCode(Card.TechnicalName, UniqId);

    public bool IsWalking => State == BattleUnitStatesE.Movement && IsChannelAllow(BattleUnitChannelsE.Walk);

    public bool IsAttackingCastle => State == BattleUnitStatesE.Attack && AttackTarget is null;

    public bool IsAttackingEnemy => State == BattleUnitStatesE.Attack && AttackTarget is not null;

    /// <summary>The picture as the fight calls it: its errors end there.</summary>
    internal GuardedView? SafeView { get; set; }

    /// <summary>Units that brought each other, back to one that was placed.</summary>
    internal int Generation { get; }

    /// <summary>Place in the list of units: earlier ones act first.</summary>
    internal int Order { get; set; }

    /// <summary>
    /// Those of its team in its column, and its places among them and among all there. <see cref="UnitColumns"/>
    /// alone knows whether they still hold.
    /// </summary>
    internal UnitSide? Side { get; set; }

    internal int PlaceInColumn { get; set; }

    internal int PlaceOnSide { get; set; }

    /// <summary>A bit for each channel that is off; a copy beside the rest, since it is asked all the time.</summary>
    internal uint DisabledChannels { get; private set => Change(ref field, value); }

    internal event Action? StateChanged;

    public static string MakeCode(string technicalName, int uniqId) =>
        $"{technicalName[..int.Min(3, technicalName.Length)]}{uniqId:000}".ToUpperInvariant();

    public bool IsChannelAllow(BattleUnitChannelsE channel) => (DisabledChannels & (1u << (int)channel)) == 0;

    public override string ToString() => $"{Code} {State} {Hp}/{FullHp} at {LogicPosition.X:0.###}:{LogicPosition.Y:0.###}";

    /// <summary>Called in the round's first frame; spawned units never see it.</summary>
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

    /// <summary>A new frame begins for it. Most have nothing to forget.</summary>
    internal void ClearTriggerData()
    {
        if (!_isTriggerDataClear)
        {
            TriggerData.Clear();
            _isTriggerDataClear = true;
        }
    }

    /// <summary>Its own work of a frame: speed first, so that what its buffs change now shows in the next frame.</summary>
    internal void Tick(int frame)
    {
        CalcSpeed();
        if (HasBuffs)
        {
            BuffHolder.Tick(frame);
        }

        if (SafeView is { } view)
        {
            view.UpdateFx();
            FixAnimation(view);
        }
    }

    private void FindCastleLine()
    {
        var height = _fight.Field.SlotHeight;
        var line = (height * LogicTargetCoords.Row) + (LogicDirection.Y * height * 0.5f);
        if (!line.Equals(CastleLine))
        {
            CastleLine = line;
            _fight.Columns.Invalidate();
        }
    }

    /// <summary>Drops its buffs and everything that runs on it.</summary>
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
