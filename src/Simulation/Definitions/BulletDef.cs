namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs to know about a bullet.</summary>
public sealed class BulletDef
{
    public required int Id { get; init; }

    /// <summary>The bullet's record. It is used to show the fight, not to calculate it.</summary>
    public required CardBullets Record { get; init; }

    public string Title { get; init; } = "";

    /// <summary>Speed in field units per second.</summary>
    public required float Speed { get; init; }

    public bool IsBoomerang { get; init; }

    public bool DisableBoomerangReturn { get; init; }

    /// <summary>Number of times that a boomerang can hit units; 0 or less means no limit.</summary>
    public int CollisionsCount { get; init; }

    /// <summary>Whether the bullet flies over units instead of hitting them.</summary>
    public bool IsBallistaProjectile { get; init; }

    /// <summary>Radius around the landing point in which the bullet finds a unit, in rows.</summary>
    public float BallistaRadius { get; init; }

    /// <summary>Size at which a ballistic bullet is drawn in the middle of its flight; 1 is normal.</summary>
    public float ProjectileFlightScale { get; init; }

    public BuffDef[] Buffs { get; internal set; } = [];

    public override string ToString() => Title;
}
