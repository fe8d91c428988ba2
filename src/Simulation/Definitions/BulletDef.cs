namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs of a projectile.</summary>
public sealed class BulletDef
{
    public required int Id { get; init; }

    /// <summary>The record it was made from, for whoever shows it.</summary>
    public required CardBullets Record { get; init; }

    public string Title { get; init; } = "";

    /// <summary>Field units a second.</summary>
    public required float Speed { get; init; }

    public bool IsBoomerang { get; init; }

    public bool DisableBoomerangReturn { get; init; }

    /// <summary>Hits that a boomerang may make; 0 or less means no limit.</summary>
    public int CollisionsCount { get; init; }

    /// <summary>Flies over everybody and acts where it lands.</summary>
    public bool IsBallistaProjectile { get; init; }

    /// <summary>In rows.</summary>
    public float BallistaRadius { get; init; }

    /// <summary>Size in the middle of the flight, for the eye only.</summary>
    public float ProjectileFlightScale { get; init; }

    public BuffDef[] Buffs { get; internal set; } = [];

    public override string ToString() => Title;
}
