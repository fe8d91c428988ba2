namespace Kesh.Content.Battle.Buffs;

// Effects that act once. Values called "Percent" are shares: 0.5 is half. LevelMod is added for each level above the
// first, as a share of the damage or, for healing, of the full hit points.

public sealed partial class NothingEffectInfo : ContentEntity;

/// <summary>
/// Deals damage that is the sum of three parts. If the sum is 0, the damage equals the target's full hit points.
/// </summary>
public sealed partial class DamageImpactEffectInfo : ContentEntity
{
    /// <summary>Share of the attack damage.</summary>
    [AtLeast(0), AtMost(5)] public float DamagePercent;

    /// <summary>Share of the full hit points.</summary>
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>Whether the target's values are used to calculate the damage. Otherwise the caster's are.</summary>
    public bool CalcOnTarget;
}

public sealed partial class KindedDamageImpactEffectInfo : ContentEntity
{
    [ParsedBy(typeof(DamageKindConstructor)), Required] public DamageKind DamageKind;
    [AtLeast(0), AtMost(5)] public float DamagePercent;
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;
    public bool CalcOnTarget;
}

/// <summary>
/// Damages all units of the target's side around a point. The point is where the event that led to the buff happened,
/// such as where a bullet landed. If there was no such event, it is the position of the target or the caster.
/// </summary>
public sealed partial class DamageAoeImpactEffectInfo : ContentEntity
{
    [AtLeast(0), AtMost(5)] public float DamagePercent;
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>Radius in rows.</summary>
    [Above(0)] public float Radius;
    public bool CalcDamageOnTarget;
    public bool CalcPositionOnTarget;
}

public sealed partial class HealImpactEffectInfo : ContentEntity
{
    /// <summary>Share of the full hit points.</summary>
    [Share] public float PercentValue;
    public int Value;
    public float LevelMod;
    public bool CalcOnTarget;
}

public sealed partial class KillEffectInfo : ContentEntity;

public sealed partial class SpawnUnitsImpactEffectInfo : ContentEntity
{
    [Union("SpawnUnitsSources")]
    [Variant<CardSpawnUnitsSource>("Card")]
    [Variant<RandomUnlockCardSpawnUnitsSource>("RandomUnlockCard")]
    [Variant<RandomCardSpawnUnitsSource>("RandomCard")]
    [Required] public ContentEntity? Source;

    /// <summary>The card to spawn if the source gives none.</summary>
    public partial Cards? Card { get; }

    /// <summary>Distance from the target, in columns.</summary>
    public int OffsetX;

    /// <summary>Distance ahead of the target, in rows.</summary>
    public float Offset;
    [Asset(AssetKind.Effect)] public string AllyFx;
    [Asset(AssetKind.Effect)] public string EnemyFx;

    /// <summary>
    /// Whether the unit appears across the middle line, as many rows away from it as the target. <see cref="Offset"/>
    /// is then ignored.
    /// </summary>
    public bool Mirror;

    /// <summary>Whether the unit fights for the other side.</summary>
    public bool InvertTeam;
    public bool IgnoreIfBrotherInCell;

    /// <summary>
    /// Whether a unit whose place is outside the field appears closer to the target instead. Otherwise it doesn't
    /// appear.
    /// </summary>
    public bool OnMeIfAbroad;

    public sealed partial class CardSpawnUnitsSource : ContentEntity
    {
        [Required] public partial Cards? Card { get; }
    }

    public sealed partial class RandomUnlockCardSpawnUnitsSource : ContentEntity
    {
        [IdOf<CardRarity>] public List<int> Rarity;
        [IdOf<Cards>] public List<int> IgnoreCards;
    }

    public sealed partial class RandomCardSpawnUnitsSource : ContentEntity
    {
        [IdOf<Cards>] public List<int> Cards;
    }
}

public sealed partial class TeleportImpactEffectInfo : ContentEntity
{
    [Union("SelectCellTypes"), Required]
    [Variant<AbsoluteSelectCellType>("Absolute")]
    [Variant<FromTargetSelectCellType>("FromTarget")]
    [Variant<FromCasterSelectCellType>("FromCaster")]
    [Variant<CasterToTargetSelectCellType>("CasterToTarget")]
    [Variant<MirrorTargetSelectCellType>("MirrorTarget")]
    [Variant<MirrorCasterSelectCellType>("MirrorCaster")]
    [Variant<RandomSelectCellType>("Random")]
    public ContentEntity? SelectType;

    /// <summary>
    /// Distance from the chosen cell, in rows. The unit is moved back by it, against its own direction. With
    /// "CasterToTarget", it is moved forward instead.
    /// </summary>
    public float Offset;

    /// <summary>Whether the unit jumps at once. Otherwise it fades out first.</summary>
    public bool Instantly;
    [Asset(AssetKind.Effect)] public string AllyFx;
    [Asset(AssetKind.Effect)] public string EnemyFx;

    public sealed partial class AbsoluteSelectCellType : ContentEntity
    {
        [Required] public List<CoordsInfo> Cells;
    }

    public sealed partial class FromTargetSelectCellType : ContentEntity
    {
        [Required] public List<CoordsInfo> Cells;
    }

    public sealed partial class FromCasterSelectCellType : ContentEntity
    {
        [Required] public List<CoordsInfo> Cells;
    }

    public sealed partial class CasterToTargetSelectCellType : ContentEntity;

    public sealed partial class MirrorTargetSelectCellType : ContentEntity;

    public sealed partial class MirrorCasterSelectCellType : ContentEntity;

    public sealed partial class RandomSelectCellType : ContentEntity
    {
        public RandomCellPlaceTypeE PlaceType;

        public enum RandomCellPlaceTypeE
        {
            None = 0,
            Full = 1,
            Self = 2,
            Enemy = 3,
        }
    }
}

/// <summary>Removes all buffs of a group from the target.</summary>
public sealed partial class DeactivateEffectGroupImpactEffectInfo : ContentEntity
{
    [Required] public partial BuffGroup? Group { get; }
}

public sealed partial class AddFxBySubunitsImpactEffectInfo : ContentEntity
{
    public List<FxBySubunitsItem> Items;

    public sealed partial class FxBySubunitsItem : ContentEntity
    {
        /// <summary>Number of living figures.</summary>
        public int Count;
        [Asset(AssetKind.Effect)] public string AllyFx;
        [Asset(AssetKind.Effect)] public string EnemyFx;
    }
}

public sealed partial class SetCasterNextBulletDestinationImpactEffectInfo : ContentEntity;

public sealed partial class SetCasterNextBulletPredictionImpactEffectInfo : ContentEntity
{
    /// <summary>Time until the bullet is fired, in seconds.</summary>
    public float AttackDelay;

    /// <summary>Tolerance for the predicted meeting point, in rows.</summary>
    public float CheckDist;
}

public sealed partial class BreakStationaryNextRoundImpactEffectInfo : ContentEntity;

public sealed partial class ApplyBuffsToTargetsImpactEffectInfo : ContentEntity
{
    [IdOf<CardBuff>, Required] public List<int> Buffs;
}

public sealed partial class SetAttackTargetImpactEffectInfo : ContentEntity
{
    /// <summary>
    /// Who attacks whom: "TargetToCaster" makes the caster attack the target, "CasterToTarget" makes the target attack
    /// the caster. Both use the same record, so check SetTargetTypesType.
    /// </summary>
    [Union("SetTargetTypes"), Required]
    [Variant<TargetToCasterSetTargetType>("TargetToCaster")]
    [Variant<TargetToCasterSetTargetType>("CasterToTarget")]
    public ContentEntity? SetTargetType;

    public sealed partial class TargetToCasterSetTargetType : ContentEntity;
}
