namespace Kesh.Content.Battle;

[DictionaryTemplate(16, "cardBullets", "CardBullets", "Карты: пули"), Titled]
public sealed partial class CardBullets : ContentEntity
{
    /// <summary>Field units a second.</summary>
    [Above(0)] public float Speed;
    [AtLeast(0)] public float MaxDistance;
    [Asset(AssetKind.Effect), Required] public string Prefab;

    /// <summary>Shown for the opponent's bullets, if there is one.</summary>
    [Asset(AssetKind.Effect)] public string PrefabEnemy;
    [Asset(AssetKind.Effect)] public string CustomDamageEffectPrefab;

    /// <summary>Turns back at the castle.</summary>
    public bool IsBoomerang;
    public bool DisableBoomerangReturn;

    /// <summary>How many units it may hit; 0 is any number.</summary>
    [AtLeast(0)] public int CollisionsCount;

    /// <summary>Lands at a point and acts on the units around it.</summary>
    public bool IsBallistaProjectile;

    /// <summary>In rows.</summary>
    [AtLeast(0)] public float BallistaRadius;

    /// <summary>Size in the middle of the flight; 1 at both ends.</summary>
    [AtLeast(0)] public float ProjectileFlightScale;

    /// <summary>Put on whom it hits.</summary>
    public partial RefList<CardBuff> Buffs { get; }
    [AtLeast(0)] public float CollideRadius;
}

/// <summary>Another bullet in place of the unit's own; the highest priority wins.</summary>
public sealed partial class BulletOverride : ContentEntity
{
    [Inline] public BulletOverrideStruct Data;

    public sealed partial class BulletOverrideStruct : ContentEntity
    {
        [Required] public partial CardBullets? Bullet { get; }
        public int Priority;
    }
}
