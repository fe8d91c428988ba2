namespace Kesh.Content.Battle;

[DictionaryTemplate(16, "cardBullets", "CardBullets", "Карты: пули"), Titled]
public sealed partial class CardBullets : ContentEntity
{
    /// <summary>Speed in field units per second.</summary>
    [Above(0)] public float Speed;
    [AtLeast(0)] public float MaxDistance;
    [Asset(AssetKind.Effect), Required] public string Prefab;

    /// <summary>Effect that shows the opponent's bullets; empty to use <see cref="Prefab"/>.</summary>
    [Asset(AssetKind.Effect)] public string PrefabEnemy;
    [Asset(AssetKind.Effect)] public string CustomDamageEffectPrefab;

    /// <summary>
    /// Whether the bullet is a boomerang. A boomerang flies on after it has hit a unit, and turns round at the castle
    /// unless <see cref="DisableBoomerangReturn"/> is set.
    /// </summary>
    public bool IsBoomerang;
    public bool DisableBoomerangReturn;

    /// <summary>
    /// Number of times that a boomerang can hit units; 0 for any number. Hits on castles don't count.
    /// </summary>
    [AtLeast(0)] public int CollisionsCount;

    /// <summary>Whether the bullet flies over units. It acts only where it lands or when it reaches a castle.</summary>
    public bool IsBallistaProjectile;

    /// <summary>
    /// Maximum distance between the landing point and the unit that gets the bullet's buffs, in rows. Only one unit
    /// gets them.
    /// </summary>
    [AtLeast(0)] public float BallistaRadius;

    /// <summary>
    /// Size of the bullet in the middle of its flight, as a factor. At the start and at the end, the factor is 1. It
    /// has no effect unless <see cref="IsBallistaProjectile"/> is set.
    /// </summary>
    [AtLeast(0)] public float ProjectileFlightScale;

    /// <summary>Buffs for a unit that the bullet hits or lands near.</summary>
    public partial RefList<CardBuff> Buffs { get; }
    [AtLeast(0)] public float CollideRadius;
}

/// <summary>Replaces the unit's own bullet. If several effects do so, the highest priority wins.</summary>
public sealed partial class BulletOverride : ContentEntity
{
    [Inline] public BulletOverrideStruct Data;

    public sealed partial class BulletOverrideStruct : ContentEntity
    {
        [Required] public partial CardBullets? Bullet { get; }
        public int Priority;
    }
}
