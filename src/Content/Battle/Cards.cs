namespace Kesh.Content.Battle;

/// <summary>A unit card: what its unit can do in a fight, where it is placed and how it looks.</summary>
[DictionaryTemplate(5, "cards", "Cards", "Карты"), Titled, Localized]
public sealed partial class Cards : ContentEntity, IComparable<Cards>, IComparable
{
    [Localized] public string Description;
    [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? Rarity { get; }
    [Asset(AssetKind.Picture)] public string Avatar;
    [Asset(AssetKind.Picture)] public string AvatarSq;
    [Asset(AssetKind.Picture), Key("BackImage")] public string BackImage;
    [Asset(AssetKind.Fighter), Required] public string Prefab;

    /// <summary>Whether players can have the card in a deck. False for mobs and summoned units.</summary>
    public bool ShowInDeck;

    /// <summary>Hit points at the first level.</summary>
    [Above(0)] public int Hp;

    /// <summary>Number of figures that make up one unit.</summary>
    [AtLeast(1)] public int SubunitsNumber;
    public List<SubunitAnimationData> SubunitsAnimations;

    [Union("AttackTypeChoice")]
    [Variant<NoneInfo>("none"), Variant<MeleeInfo>("melee"), Variant<BulletInfo>("bullet")]
    [Required] public ContentEntity? AttackType;

    /// <summary>Walking speed in field units per second.</summary>
    [AtLeast(0)] public float Speed;

    /// <summary>Time from the start of an attack until it hits or fires its bullets, in seconds.</summary>
    [AtLeast(0)] public float AttackDelay;

    /// <summary>Reach of an attack, in rows.</summary>
    [Above(0)] public float AttackDistance;

    /// <summary>
    /// Number of columns that an attack covers. It should be odd, because the unit's own column is in the middle.
    /// </summary>
    [AtLeast(0)] public int AttackLines;

    /// <summary>Time between attacks, in seconds.</summary>
    [Above(0)] public float AttackCooldown;
    public List<AttackOffsetStruct> AttackOffsets;

    /// <summary>
    /// How much the card strengthens units on the cells in <see cref="Buffs"/>: 0.2 adds 20 % to their hit points and
    /// damage.
    /// </summary>
    [Share] public float BuffFactor;

    /// <summary>The rows in which the card prefers to be placed, the best first.</summary>
    public List<LineData> Lines;

    /// <summary>The cells that the card strengthens, as offsets from its own cell.</summary>
    public List<StructUnitBuff> Buffs;

    /// <summary>A name for logs and developers' tools.</summary>
    public string TechnicalName;

    [Union("BehaviourInfo")]
    [Variant<BehaviourDefaultInfo>("behaviourDefault")]
    [Variant<BehaviourReactColumnUnitsInfo>("behaviourReactColumnUnits")]
    public ContentEntity? PlacementBehaviour;

    public partial RefList<CardTalents> Talents { get; }
    [ParsedBy(typeof(CardTypeConstructor))] public CardType CardType;
    public partial RefList<CardMechanicGroup> MechanicGroups { get; }

    /// <summary>Buffs that the unit gets when it joins a fight.</summary>
    public partial RefList<CardBuff> StartBuffs { get; }

    /// <summary>
    /// Units that the card may summon. Their views are created in advance, so that the game doesn't stutter.
    /// </summary>
    public List<ReservePrefabData> ReservePrefabs;
    public ViewOptionsStruct ViewOptions;
    [Asset(AssetKind.Video)] public string VideoClip;
    public partial CardTypes? CardType2 { get; }

    /// <summary>Lines that the card's window shows in addition to the common ones.</summary>
    public List<CardStat> AdditionalStats;
    [IdOf<CardStats>] public List<int> ExcludeStats;

    /// <summary>Damage of one hit at the first level.</summary>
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

    /// <summary>
    /// Where a bullet starts, as an offset in cells. If a unit has several such offsets, its bullets use them in turn.
    /// </summary>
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

    /// <summary>A cell, as an offset from the unit's own cell.</summary>
    public sealed partial class StructUnitBuff : ContentEntity
    {
        public int X;
        public int Y;
    }

    public sealed partial class BehaviourDefaultInfo : ContentEntity;

    /// <summary>
    /// The animations that the unit shows during the preparation: one while it is the only unit of its side in its
    /// column, and another one while there are others.
    /// </summary>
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

    /// <summary>The skeletons that are shown while the unit has this number of living figures.</summary>
    public sealed partial class SubunitAnimationData : ContentEntity
    {
        [AtLeast(1)] public int SubunitsCount;
        [Asset(AssetKind.Skeleton), Required] public string FrontAnimation;
        [Asset(AssetKind.Skeleton), Required] public string BackAnimation;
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
