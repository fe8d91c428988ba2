using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Targeting;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Bullets;

/// <summary>
/// A bullet in flight. What it will do to whom it meets was fixed when it was fired. After its end the fight uses the
/// object again: whoever watches must forget it then.
/// </summary>
public sealed class BattleBullet
{
    private readonly FightState _fight;
    private float _freeFrom;
    private float _freeTo;
    private bool _isCaughtByOwner;
    private UnitSide _side = null!;
    private long _plannedAt;

    internal BattleBullet(FightState fight) => _fight = fight;

    public int Id { get; private set; }

    public BulletDef Conf { get; private set; } = null!;

    public BattleUnit Owner { get; private set; } = null!;

    /// <summary>The column that it was fired for, in which it hits the castle.</summary>
    public int LogicCol { get; private set; }

    public int Damage { get; private set; }

    public int CastleDamage { get; private set; }

    public bool Alive { get; internal set; }

    /// <summary>Where it lands; none: it flies on.</summary>
    public float? LogicDestinationY { get; private set; }

    public Coords LogicCoords => _fight.GetCoordsByLogic(LogicPosition);

    public LogicPoint LogicPosition { get; internal set; }

    public LogicPoint LogicDirection
    {
        get;
        internal set
        {
            field = value;
            Step = value * Conf.Speed * LogicFrames.Length;
        }
    }

    public LogicPoint LogicStartPosition { get; private set; }

    /// <summary>On its way back to whoever threw it.</summary>
    public bool IsReturning { get; internal set; }

    /// <summary>How big a ballistic bullet looks now: largest in the middle of its flight.</summary>
    public float FlightScale { get; internal set; }

    /// <summary>For whoever draws it; the fight never looks.</summary>
    public object? View { get; set; }

    /// <summary>The column in which it flies: it never leaves it.</summary>
    internal int Col { get; private set; }

    /// <summary>Its way in one frame.</summary>
    internal LogicPoint Step { get; private set; }

    /// <summary>Start of the stretch that is still tested for hits.</summary>
    internal LogicPoint LogicPrevPosition { get; set; }

    /// <summary>The end of its range.</summary>
    internal LogicPoint LogicLimitPosition { get; private set; }

    /// <summary>The card's own bullet decides, not the one that a buff put in its place.</summary>
    internal bool IsCaughtByOwner => IsReturning && Owner.Card.Bullet is { IsBoomerang: true };

    /// <summary>Takes the place of the next hit's damage.</summary>
    internal int? OverrideDamage { get; set; }

    internal bool AllowBuffs { get; set; }

    /// <summary>Hits that a boomerang may still make.</summary>
    internal int? CollisionsLeft { get; set; }

    internal void Fire(int id, BulletDef conf, BattleUnit owner, int logicCol, LogicPoint start, float range, float? destinationY)
    {
        Id = id;
        Conf = conf;
        Owner = owner;
        LogicCol = logicCol;
        Damage = owner.GetDamage(0);
        CastleDamage = owner.GetCastleDamage(0);
        Alive = true;
        LogicDestinationY = destinationY;
        LogicPosition = start;
        LogicStartPosition = start;
        Col = LogicCoords.Col;
        LogicPrevPosition = start;
        LogicDirection = owner.LogicDirection;
        LogicLimitPosition = start + (LogicDirection * range);
        IsReturning = false;
        FlightScale = 1f;
        View = null;
        OverrideDamage = null;
        AllowBuffs = true;
        CollisionsLeft = conf.CollisionsCount > 0 ? conf.CollisionsCount : null;
        Replan();
    }

    /// <summary>
    /// Whether it comes to this point without meeting an enemy, or landing, or reaching a castle or the end of its range.
    /// </summary>
    internal bool IsFreeTo(in LogicPoint next)
    {
        if (_plannedAt != _fight.Columns.ArrangedAt)
        {
            Plan();
        }

        // Every bullet finds something else: one answer at the end is quicker than a choice at each question.
        var way = new Stretch(LogicPosition.Y, next.Y).With(LogicPrevPosition.Y);
        return (next.Y > _freeFrom)
            & (next.Y < _freeTo)
            & !(_isCaughtByOwner & way.Contains(Owner.LogicPosition.Y))
            & !_side.MeetsBulletTargets(way);
    }

    /// <summary>Something happened to it: what lies before it has to be looked for again.</summary>
    internal void Replan() => _plannedAt = -1;

    internal int GetDamage() => TakeOverride() ?? Damage;

    internal int GetCastleDamage() => TakeOverride() ?? CastleDamage;

    internal void AddTo(ref StateHasher hash)
    {
        hash.Add(Id);
        hash.Add(Conf.Id);
        hash.Add(Owner.UniqId);
        hash.Add(Damage);
        hash.Add(CastleDamage);
        hash.Add(OverrideDamage ?? -1);
        hash.Add(AllowBuffs);
        hash.Add(LogicPosition);
        hash.Add(LogicPrevPosition);
        hash.Add(LogicDirection);
        hash.Add(LogicDestinationY ?? float.NaN);
        hash.Add(IsReturning);
        hash.Add(CollisionsLeft ?? 0);
    }

    /// <summary>For a charmed shooter the castle's line moves with him, as it does for his own steps.</summary>
    private void Plan()
    {
        _side = _fight.Columns.In(Col, Owner.Team);
        _plannedAt = _fight.Columns.ArrangedAt;
        (_freeFrom, _freeTo) = (float.NegativeInfinity, float.PositiveInfinity);
        _isCaughtByOwner = IsCaughtByOwner;
        StopAt(Owner.CastleLine);
        if (LogicDestinationY is { } destination)
        {
            StopAt(destination);
        }

        if (!Conf.IsBoomerang)
        {
            StopAt(LogicLimitPosition.Y);
        }
    }

    private void StopAt(float y)
    {
        _freeFrom = y <= LogicPosition.Y ? MathF.Max(_freeFrom, y) : _freeFrom;
        _freeTo = y >= LogicPosition.Y ? MathF.Min(_freeTo, y) : _freeTo;
    }

    private int? TakeOverride()
    {
        var damage = OverrideDamage;
        OverrideDamage = null;
        return damage;
    }
}
