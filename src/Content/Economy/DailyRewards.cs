namespace Kesh.Content.Economy;

/// <summary>A calendar of rewards, of which players can take one each day.</summary>
[DictionaryTemplate(13, "dailyRewards", "DailyRewards", "Ежедневные награды"), Titled]
public sealed partial class DailyRewards : ContentEntity
{
    public int Order;

    /// <summary>The rewards, one for each day.</summary>
    [Required] public List<RewardsChoiceItem> Rewards;

    public sealed partial class RewardsChoiceItem : ChoiceItem
    {
        [Union("Reward"), Inline]
        [Variant<LeagueValuesStruct>("notForUse")]
        [Variant<MoneyStruct>("money")]
        [Variant<CardStruct>("card")]
        [Variant<LootboxStruct>("lootbox")]
        [Variant<RandomCardStruct>("randomCard")]
        public ContentEntity? Rewards;

        /// <summary>
        /// The amount for players from the league Min to the league Max, both included. What counts is the highest
        /// league that they had at the earlier rewards of the same week. On the first day, it is their present league.
        /// </summary>
        public sealed partial class LeagueValuesStruct : ContentEntity
        {
            [ByCode(nameof(Leagues.Ord)), Required] public partial Leagues? Min { get; }
            [ByCode(nameof(Leagues.Ord)), Required] public partial Leagues? Max { get; }
            [AtLeast(1)] public int Value;

            public bool Covers(Leagues league) => Min?.Ord <= league.Ord && league.Ord <= Max?.Ord;
        }

        public sealed partial class MoneyStruct : ContentEntity
        {
            [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }
            [Required] public List<LeagueValuesStruct> Counts;
        }

        public sealed partial class CardStruct : ContentEntity
        {
            [Required] public partial Cards? CardId { get; }
            [Required] public List<LeagueValuesStruct> Counts;
        }

        public sealed partial class LootboxStruct : ContentEntity
        {
            [Required] public partial Lootboxes? LootboxId { get; }
        }

        public sealed partial class RandomCardStruct : ContentEntity
        {
            [ByCode(nameof(Battle.CardRarity.Rarity)), Required] public partial CardRarity? CardRarity { get; }
            [Required] public List<LeagueValuesStruct> Counts;
        }
    }
}
