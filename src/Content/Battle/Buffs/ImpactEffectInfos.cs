namespace Kesh.Content.Battle.Buffs;

// Effects that act once. Values with "Percent" in their name are shares: 0.5 is half. LevelMod is a share too: for each
// level above the first, the damage grows by this share. Healing grows by this share of the full hit points.

public sealed partial class NothingEffectInfo : ContentEntity;

/// <summary>
/// Deals damage: the sum of <see cref="DamagePercent"/>, <see cref="HpPercent"/> and <see cref="Value"/>. If the sum is
/// 0 or less, the damage equals the target's full hit points.
/// </summary>
public sealed partial class DamageImpactEffectInfo : ContentEntity
{
    /// <summary>
    /// Damage as a share of the caster's attack damage, or of the target's if <see cref="CalcOnTarget"/> is set.
    /// </summary>
    [AtLeast(0), AtMost(5)] public float DamagePercent;

    /// <summary>
    /// Damage as a share of the caster's full hit points, or of the target's if <see cref="CalcOnTarget"/> is set.
    /// </summary>
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>
    /// Whether the damage is calculated from the target's values, such as its hit points. Otherwise it is calculated
    /// from the caster's values.
    /// </summary>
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

/// <summary>Damages all units of the target's side within a radius.</summary>
public sealed partial class DamageAoeImpactEffectInfo : ContentEntity
{
    [AtLeast(0), AtMost(5)] public float DamagePercent;
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>Radius in rows.</summary>
    [Above(0)] public float Radius;
    public bool CalcDamageOnTarget;

    /// <summary>
    /// Whether the centre is the target's position instead of the caster's. Buffs of bullets always use the point of
    /// the hit, and some triggers, such as "onDeath", always use the caster's position.
    /// </summary>
    public bool CalcPositionOnTarget;
}

public sealed partial class HealImpactEffectInfo : ContentEntity
{
    /// <summary>
    /// Hit points to restore, as a share of the caster's full hit points, or of the target's if
    /// <see cref="CalcOnTarget"/> is set.
    /// </summary>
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

    /// <summary>The card of the new unit if <see cref="Source"/> doesn't provide one.</summary>
    public partial Cards? Card { get; }

    /// <summary>Distance between the target and the new unit, in columns.</summary>
    public int OffsetX;

    /// <summary>Distance by which the new unit appears ahead of the target, in rows.</summary>
    public float Offset;
    [Asset(AssetKind.Effect)] public string AllyFx;
    [Asset(AssetKind.Effect)] public string EnemyFx;

    /// <summary>
    /// Whether the new unit appears on the other half of the field, as far from the middle line as the target. If so,
    /// <see cref="Offset"/> is ignored.
    /// </summary>
    public bool Mirror;

    /// <summary>Whether the new unit fights for the opposite side.</summary>
    public bool InvertTeam;
    public bool IgnoreIfBrotherInCell;

    /// <summary>
    /// Whether a unit that would appear outside the field is moved inside. Otherwise it doesn't appear.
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
    /// How far behind the chosen cell the unit lands, in rows. With "CasterToTarget", it lands this far ahead of the
    /// cell.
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
        /// <summary>Number of living figures at which the unit shows these effects.</summary>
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

    /// <summary>
    /// Accepted error when the game predicts where the bullet will meet the target, in rows. The prediction also
    /// assumes that the target is this much further ahead.
    /// </summary>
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
    /// Which unit's attack target is set. With "TargetToCaster", the caster's attack target becomes the target of this
    /// effect. With "CasterToTarget", the target's attack target becomes the caster. In code, read SetTargetTypesType,
    /// because both tags create the same record.
    /// </summary>
    [Union("SetTargetTypes"), Required]
    [Variant<TargetToCasterSetTargetType>("TargetToCaster")]
    [Variant<TargetToCasterSetTargetType>("CasterToTarget")]
    public ContentEntity? SetTargetType;

    public sealed partial class TargetToCasterSetTargetType : ContentEntity;
}
