using Kesh.Core.Text;

namespace Kesh.Content.Economy;

/// <summary>A single reward.</summary>
public sealed partial class Bonus : ContentEntity
{
    [Union("BonusElements"), Inline]
    [Variant<BonusMoney>("money")]
    [Variant<BonusCard>("card")]
    [Variant<BonusAnotherBonus>("bonus")]
    [Variant<BonusLootbox>("lootbox")]
    [Variant<BonusSkill>("skill")]
    [Variant<BonusBattlePassPoints>("battlePassPoints")]
    [Variant<BonusBattlePassStage>("battlePassStage")]
    [Variant<BonusEmoji>("emoji")]
    [Variant<BonusItem>("item")]
    [Variant<BonusAvatar>("avatar")]
    [Variant<BonusAvatarFrame>("avatarFrame")]
    public ContentEntity? Data;

    /// <summary>
    /// Returns the amount of a currency, of cards or of battle pass points, and 1 for an emoji. For all other kinds of
    /// rewards, it returns 0.
    /// </summary>
    public int GetCount() => Data switch
    {
        BonusMoney money => money.Money,
        BonusCard card => card.Count,
        BonusBattlePassPoints points => points.Value,
        BonusEmoji => 1,
        _ => 0,
    };

    public override string ToString() => $"Bonus ({BonusElementsType}): " + Data switch
    {
        BonusMoney money => $"{money.Money} of {money.MoneyType?.Title} ({money.MoneyType?.Code})",
        BonusCard card => $"{card.Count} of {card.CardId}",
        BonusLootbox lootbox => $"{lootbox.LootboxId}, {lootbox.Title}",
        BonusSkill skill => $"{skill.Id}, {skill.Skill?.Title}, {skill.Skill?.Code}",
        BonusBattlePassPoints points => $"{points.Id}, {points.Value}, {points.Title}",
        BonusBattlePassStage stage => $"{stage.Id}, {stage.Stages}, {stage.Title}",
        BonusEmoji emoji => $"{emoji.EmojiId?.Id}, {emoji.EmojiId?.Title}",
        BonusItem item => $"{item.Count} of {item.ItemId?.Title} ({item.ItemId?.Id})",
        BonusAvatar avatar => $"{avatar.AvatarId?.Id}, {avatar.AvatarId?.Title}",
        BonusAvatarFrame frame => $"{frame.AvatarFrameId?.Id}, {frame.AvatarFrameId?.Title}",
        BonusAnotherBonus bonus => $"{bonus.Id}, {bonus.Title}",
        _ => "",
    };

    public sealed partial class BonusMoney : ContentEntity, IMoney
    {
        [AtLeast(1)] public int Money;
        [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }

        /// <summary>
        /// Whether the reward may exceed the player's limit for this currency. Rewards in letters always may.
        /// </summary>
        public bool IgnoreCap;

        public int Count => Money;
    }

    /// <summary>Copies of one card, or of a random card of a rarity.</summary>
    public sealed partial class BonusCard : ContentEntity, IRandomCard
    {
        public partial Cards? CardId { get; }
        [ByCode(nameof(CardRarity.Rarity))] public partial CardRarity? Rarity { get; }
        [AtLeast(1)] public int Count;

        private int _realCount = -1;

        /// <summary>
        /// Number of cards that the player really gets. It is the same as <see cref="Count"/>, which is shown, unless
        /// the server has sent another number.
        /// </summary>
        public int RealCount
        {
            get => _realCount >= 0 ? _realCount : Count;
            set => _realCount = value;
        }

        CardRarity? IRandomCard.CardRarity => Rarity;

        public string CountText => Count.GetCardCountString();
    }

    public sealed partial class BonusAnotherBonus : ContentEntity
    {
        [Required] public partial Bonuses? Bonus { get; }
        public int Count;
    }

    public sealed partial class BonusLootbox : ContentEntity
    {
        [Required] public partial Lootboxes? LootboxId { get; }

        /// <summary>
        /// The league that decides what the chest contains. If it is null, the league of the outer chest is used or, if
        /// there is none, the player's league. Chests in letters and daily offers ignore this value: letters use the
        /// player's league, and daily offers the league of the current rating.
        /// </summary>
        public partial Leagues? LeagueId { get; }
    }

    /// <summary>A reward that changes one of the player's counters.</summary>
    public sealed partial class BonusSkill : ContentEntity
    {
        [ByCode(nameof(Economy.Skill.Code)), Required] public partial Skill? Skill { get; }
        public int Value;
        [Required] public BonusSkillChangeFunctionE Func;

        public enum BonusSkillChangeFunctionE
        {
            None = 0,
            add = 1,
            set = 2,
            min = 3,
            max = 4,
            timestamp = 5,
        }
    }

    public sealed partial class BonusBattlePassPoints : ContentEntity
    {
        [AtLeast(1)] public int Value;
        public bool Force;
    }

    public sealed partial class BonusBattlePassStage : ContentEntity
    {
        [AtLeast(1)] public int Stages;
    }

    public sealed partial class BonusEmoji : ContentEntity
    {
        [Required] public partial Emoji? EmojiId { get; }
    }

    public sealed partial class BonusItem : ContentEntity
    {
        [Required] public partial Item? ItemId { get; }
        [AtLeast(1)] public int Count;
    }

    public sealed partial class BonusAvatar : ContentEntity
    {
        [Required] public partial Avatars? AvatarId { get; }
    }

    public sealed partial class BonusAvatarFrame : ContentEntity
    {
        [Required] public partial AvatarFrames? AvatarFrameId { get; }
    }
}
