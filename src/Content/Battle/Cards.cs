namespace Kesh.Content.Battle;

/// <summary>A unit card: what it can do in a fight, where it likes to stand and how it looks.</summary>
[DictionaryTemplate(5, "cards", "Cards", "Карты"), Titled, Localized]
public sealed partial class Cards : ContentEntity, IComparable<Cards>, IComparable
{
    [Localized] public string Description;
    [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? Rarity { get; }
    [Asset(AssetKind.Picture)] public string Avatar;
    [Asset(AssetKind.Picture)] public string AvatarSq;
    [Asset(AssetKind.Picture), Key("BackImage")] public string BackImage;
    [Asset(AssetKind.Fighter), Required] public string Prefab;

    /// <summary>False for mobs and summoned units.</summary>
    public bool ShowInDeck;

    /// <summary>Hit points at the first level.</summary>
    [Above(0)] public int Hp;

    /// <summary>Figures of one unit.</summary>
    [AtLeast(1)] public int SubunitsNumber;
    public List<SubunitAnimationData> SubunitsAnimations;

    [Union("AttackTypeChoice")]
    [Variant<NoneInfo>("none"), Variant<MeleeInfo>("melee"), Variant<BulletInfo>("bullet")]
    [Required] public ContentEntity? AttackType;

    /// <summary>Field units a second.</summary>
    [AtLeast(0)] public float Speed;

    /// <summary>Seconds from the start of an attack to its hit.</summary>
    [AtLeast(0)] public float AttackDelay;

    /// <summary>Reach in rows.</summary>
    [Above(0)] public float AttackDistance;

    /// <summary>Width in columns of the band that an attack covers.</summary>
    [AtLeast(0)] public int AttackLines;

    /// <summary>Seconds between attacks.</summary>
    [Above(0)] public float AttackCooldown;
    public List<AttackOffsetStruct> AttackOffsets;

    /// <summary>What the card adds to each cell that it strengthens: 0.2 is a fifth more hit points and damage.</summary>
    [Share] public float BuffFactor;

    /// <summary>Preferred rows, the best first.</summary>
    public List<LineData> Lines;

    /// <summary>The cells that it strengthens, as offsets from its own.</summary>
    public List<StructUnitBuff> Buffs;

    /// <summary>For logs and the tutorial.</summary>
    public string TechnicalName;

    [Union("BehaviourInfo")]
    [Variant<BehaviourDefaultInfo>("behaviourDefault")]
    [Variant<BehaviourReactColumnUnitsInfo>("behaviourReactColumnUnits")]
    public ContentEntity? PlacementBehaviour;

    public partial RefList<CardTalents> Talents { get; }
    [ParsedBy(typeof(CardTypeConstructor))] public CardType CardType;
    public partial RefList<CardMechanicGroup> MechanicGroups { get; }

    /// <summary>Applied at the start of every round's fight.</summary>
    public partial RefList<CardBuff> StartBuffs { get; }

    /// <summary>Views made before the battle starts.</summary>
    public List<ReservePrefabData> ReservePrefabs;
    public ViewOptionsStruct ViewOptions;
    [Asset(AssetKind.Video)] public string VideoClip;
    public partial CardTypes? CardType2 { get; }

    /// <summary>Further lines in the card's window.</summary>
    public List<CardStat> AdditionalStats;
    [IdOf<CardStats>] public List<int> ExcludeStats;

    /// <summary>The damage of one hit at the first level.</summary>
    public int Damage => AttackTypeChoiceType switch
    {
        AttackTypeChoiceE.Melee => AttackTypeAsMelee?.Damage ?? 0,
        AttackTypeChoiceE.Bullet => AttackTypeAsBullet?.Damage ?? 0,
        _ => 0,
    };

    public bool IsBoomerang() => AttackTypeIsBullet && AttackTypeAsBullet?.CardBullet is { IsBoomerang: true };

    public int CompareTo(Cards? other) => other is null ? -1 : Id.CompareTo(other.Id);

    public int CompareTo(object? obj) => CompareTo(obj as Cards);

    public override string ToString() => $"{Title} ({Id}, {Rarity?.Title})";

    public sealed partial class NoneInfo : ContentEntity;

    public sealed partial class MeleeInfo : ContentEntity
    {
        [Required, AtLeast(0)] public int Damage;
    }

    public sealed partial class BulletInfo : ContentEntity
    {
        [Required, AtLeast(0)] public int Damage;
        [Required] public partial CardBullets? CardBullet { get; }
    }

    /// <summary>Where bullets start, in rows. The bullets of a unit take the entries in turn.</summary>
    public sealed partial class AttackOffsetStruct : ContentEntity
    {
        public float X;
        public float Y;
        public float OpponentX;
        public float OpponentY;
    }

    public sealed partial class LineData : ContentEntity
    {
        public LineInfoE Line;

        public enum LineInfoE
        {
            None = 0,
            first = 1,
            second = 2,
            third = 3,
            fourth = 4,
            fifth = 5,
        }
    }

    /// <summary>A cell as column and row offsets from the unit's own.</summary>
    public sealed partial class StructUnitBuff : ContentEntity
    {
        public int X;
        public int Y;
    }

    public sealed partial class BehaviourDefaultInfo : ContentEntity;

    /// <summary>Shows one animation while the unit is alone in its column and another in company.</summary>
    public sealed partial class BehaviourReactColumnUnitsInfo : ContentEntity
    {
        [Asset(AssetKind.Animation)] public string AloneSequence;
        [Asset(AssetKind.Animation)] public string AccompaniedSequence;
    }

    public sealed partial class ReservePrefabData : ContentEntity
    {
        [Asset(AssetKind.Fighter)] public string Prefab;
        [AtLeast(1)] public int Count;
    }

    /// <summary>The skeletons shown while this many figures live.</summary>
    public sealed partial class SubunitAnimationData : ContentEntity
    {
        [AtLeast(1)] public int SubunitsCount;
        [Asset(AssetKind.Skeleton)] public string FrontAnimation;
        [Asset(AssetKind.Skeleton)] public string BackAnimation;
    }

    public sealed partial class ViewOptionsStruct : ContentEntity
    {
        public bool HideHp;
        public SortingTypesE SortingType;

        public enum SortingTypesE
        {
            None = 0,
            Units = 1,
            Bottom = 2,
            Top = 3,
        }
    }
}
