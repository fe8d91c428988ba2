using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Bullets;

/// <summary>
/// A bullet in flight. Its damage is calculated when it is fired, but buffs of the units that it reaches can change it.
/// After the bullet's end, the object is reused for another bullet, so a display must not keep a reference to it.
/// </summary>
public sealed class BattleBullet
{
    private readonly FightState _fight;

    internal BattleBullet(FightState fight) => _fight = fight;

    public int Id { get; private set; }

    public BulletDef Conf { get; private set; } = null!;

    public BattleUnit Owner { get; private set; } = null!;

    /// <summary>
    /// The column for which the bullet was fired. If the bullet reaches a castle, it hits the castle at this column.
    /// </summary>
    public int LogicCol { get; private set; }

    public int Damage { get; private set; }

    public int CastleDamage { get; private set; }

    public bool Alive { get; internal set; }

    /// <summary>Position at which the bullet is aimed; null if it isn't aimed at a place.</summary>
    public float? LogicDestinationY { get; private set; }

    public Coords LogicCoords => _fight.GetCoordsByLogic(LogicPosition);

    public LogicPoint LogicPosition { get; internal set; }

    public LogicPoint LogicDirection { get; internal set; }

    public LogicPoint LogicStartPosition { get; private set; }

    /// <summary>Whether the bullet is on its way back to the unit that threw it.</summary>
    public bool IsReturning { get; internal set; }

    /// <summary>
    /// Size at which the bullet is drawn now; 1 is normal. For ballistic bullets, it changes during the flight.
    /// </summary>
    public float FlightScale { get; internal set; }

    /// <summary>The object with which a display draws the bullet. The fight never reads it.</summary>
    public object? View { get; set; }

    /// <summary>The column in which the bullet flies. It stays the same during the flight.</summary>
    internal int Col { get; private set; }

    /// <summary>Distance and direction of the bullet's flight in one frame.</summary>
    internal LogicPoint Step => LogicDirection * Conf.Speed * LogicFrames.Length;

    /// <summary>Position up to which the bullet can still hit units that have just passed it.</summary>
    internal LogicPoint LogicPrevPosition { get; set; }

    /// <summary>Position where the bullet's range ends.</summary>
    internal LogicPoint LogicLimitPosition { get; private set; }

    /// <summary>
    /// Whether the bullet is on its way back and its owner can catch it. This depends on the card's own bullet, even if
    /// a buff has replaced it.
    /// </summary>
    internal bool IsCaughtByOwner => IsReturning && Owner.Card.Bullet is { IsBoomerang: true };

    /// <summary>Damage of the next hit; null for the usual damage.</summary>
    internal int? OverrideDamage { get; set; }

    internal bool AllowBuffs { get; set; }

    /// <summary>Number of hits that a boomerang can still make; null if there is no limit.</summary>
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
    }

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

    private int? TakeOverride()
    {
        var damage = OverrideDamage;
        OverrideDamage = null;
        return damage;
    }
}
