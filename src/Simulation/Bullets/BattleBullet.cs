using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Bullets;

/// <summary>A bullet in flight. What it will do to whom it meets was fixed when it was fired.</summary>
public sealed class BattleBullet
{
    internal BattleBullet(BulletDef conf, BattleUnit owner, int logicCol, float? destinationY)
    {
        Conf = conf;
        Owner = owner;
        LogicCol = logicCol;
        LogicDestinationY = destinationY;
        Damage = owner.GetDamage(0);
        CastleDamage = owner.GetCastleDamage(0);
        CollisionsLeft = conf.CollisionsCount > 0 ? conf.CollisionsCount : null;
    }

    public int Id { get; internal init; }

    public BulletDef Conf { get; }

    public BattleUnit Owner { get; }

    /// <summary>The column that it was fired for, in which it hits the castle.</summary>
    public int LogicCol { get; }

    public int Damage { get; }

    public int CastleDamage { get; }

    public bool Alive { get; internal set; } = true;

    /// <summary>Where it lands; none: it flies on.</summary>
    public float? LogicDestinationY { get; }

    public Coords LogicCoords { get; internal set; }

    public LogicPoint LogicPosition { get; internal set; }

    public LogicPoint LogicDirection { get; internal set; }

    public LogicPoint LogicStartPosition { get; internal init; }

    /// <summary>On its way back to whoever threw it.</summary>
    public bool IsReturning { get; internal set; }

    /// <summary>How big a ballistic bullet looks now: largest in the middle of its flight.</summary>
    public float FlightScale { get; internal set; } = 1f;

    /// <summary>For whoever draws it; the fight never looks.</summary>
    public object? View { get; set; }

    /// <summary>Start of the stretch that is still tested for hits.</summary>
    internal LogicPoint LogicPrevPosition { get; set; }

    /// <summary>The end of its range.</summary>
    internal LogicPoint LogicLimitPosition { get; init; }

    /// <summary>Takes the place of the next hit's damage.</summary>
    internal int? OverrideDamage { get; set; }

    internal bool AllowBuffs { get; set; } = true;

    /// <summary>Hits that a boomerang may still make.</summary>
    internal int? CollisionsLeft { get; set; }

    internal int GetDamage() => TakeOverride() ?? Damage;

    internal int GetCastleDamage() => TakeOverride() ?? CastleDamage;

    private int? TakeOverride()
    {
        var damage = OverrideDamage;
        OverrideDamage = null;
        return damage;
    }
}
