namespace Kesh.Content.Battle.Buffs;

// Effects that act once. Percentages are fractions: 0.5 is half. A LevelMod is added once for each level.

public sealed partial class NothingEffectInfo : ContentEntity;

/// <summary>Damage is the sum of the three parts. A sum of 0 kills.</summary>
public sealed partial class DamageImpactEffectInfo : ContentEntity
{
    /// <summary>Of the attack damage.</summary>
    [AtLeast(0), AtMost(5)] public float DamagePercent;

    /// <summary>Of the full hit points.</summary>
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>Whose numbers count: the target's or the caster's.</summary>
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

/// <summary>Hits the target's side around the target or the caster.</summary>
public sealed partial class DamageAoeImpactEffectInfo : ContentEntity
{
    [AtLeast(0), AtMost(5)] public float DamagePercent;
    [Share] public float HpPercent;
    public int Value;
    public float LevelMod;

    /// <summary>In rows.</summary>
    [Above(0)] public float Radius;
    public bool CalcDamageOnTarget;
    public bool CalcPositionOnTarget;
}

public sealed partial class HealImpactEffectInfo : ContentEntity
{
    /// <summary>Of the full hit points.</summary>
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

    /// <summary>What comes when the source gives none.</summary>
    public partial Cards? Card { get; }

    /// <summary>Columns.</summary>
    public int OffsetX;

    /// <summary>Rows ahead.</summary>
    public float Offset;
    [Asset(AssetKind.Effect)] public string AllyFx;
    [Asset(AssetKind.Effect)] public string EnemyFx;

    /// <summary>On the row mirrored across the middle line.</summary>
    public bool Mirror;

    /// <summary>For the other side.</summary>
    public bool InvertTeam;
    public bool IgnoreIfBrotherInCell;

    /// <summary>Pulled onto the field instead of not at all.</summary>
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

    /// <summary>Rows along the walking direction.</summary>
    public float Offset;

    /// <summary>At once, not after the view has faded out.</summary>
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

/// <summary>Takes the buffs of a group off.</summary>
public sealed partial class DeactivateEffectGroupImpactEffectInfo : ContentEntity
{
    [Required] public partial BuffGroup? Group { get; }
}

public sealed partial class AddFxBySubunitsImpactEffectInfo : ContentEntity
{
    public List<FxBySubunitsItem> Items;

    public sealed partial class FxBySubunitsItem : ContentEntity
    {
        /// <summary>Living figures.</summary>
        public int Count;
        [Asset(AssetKind.Effect)] public string AllyFx;
        [Asset(AssetKind.Effect)] public string EnemyFx;
    }
}

public sealed partial class SetCasterNextBulletDestinationImpactEffectInfo : ContentEntity;

public sealed partial class SetCasterNextBulletPredictionImpactEffectInfo : ContentEntity
{
    /// <summary>Seconds until the bullet leaves.</summary>
    public float AttackDelay;

    /// <summary>How far to look ahead, in rows.</summary>
    public float CheckDist;
}

public sealed partial class BreakStationaryNextRoundImpactEffectInfo : ContentEntity;

public sealed partial class ApplyBuffsToTargetsImpactEffectInfo : ContentEntity
{
    [IdOf<CardBuff>, Required] public List<int> Buffs;
}

public sealed partial class SetAttackTargetImpactEffectInfo : ContentEntity
{
    /// <summary>Both tags build the same record: only the kind tells them apart.</summary>
    [Union("SetTargetTypes"), Required]
    [Variant<TargetToCasterSetTargetType>("TargetToCaster")]
    [Variant<TargetToCasterSetTargetType>("CasterToTarget")]
    public ContentEntity? SetTargetType;

    public sealed partial class TargetToCasterSetTargetType : ContentEntity;
}
