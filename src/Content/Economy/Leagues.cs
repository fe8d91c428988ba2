using Kesh.Core.Collections;

namespace Kesh.Content.Economy;

/// <summary>Where a player's rating places them: what fights give there, and against whom.</summary>
[DictionaryTemplate(7, "leagues", "Leagues", "Лиги"), Titled, Localized]
public sealed partial class Leagues : ContentEntity
{
    /// <summary>The highest rating that still belongs to the league.</summary>
    [AtLeast(1)] public int Rating;

    /// <summary>Counts from 1.</summary>
    [AtLeast(1)] public int Ord;
    [Required] public WinRewardData WinReward;
    [Required] public DefeatRewardData DefeatReward;
    public List<OnceRewardData> RatingRewards;

    /// <summary>Players of this league look for a bot at once.</summary>
    public bool ForceBotMatching;
    [Share] public float BotMatchingChance;
    public bool MatchingOnlyInsideLeague;
    public int ForceBotMatchingAfterDefeat;
    public int WinStreak;
    public int LoseStreak;
    public SearchLimits SearchExtendLimits;
    public partial Bonuses? CoopPvPRoundBonusId { get; }
    public partial Bonuses? CoopPvPWinBonusId { get; }

    /// <summary>The cards that the league unlocks.</summary>
    [IdOf<Cards>] public List<int> Cards;
    [Required] public List<BotLevelInfo> Bots;
    [Asset(AssetKind.Picture), Required] public string IconPath;
    public bool ShowRewardHand;

    /// <summary>One entry for every round.</summary>
    [Required] public List<RoundInfo> Rounds;
    public partial Lootboxes? EndSeasonLootbox { get; }
    public LeagueSpecialCellsOptions SpecialCellsOptions;

    private List<int>? _sortedCards;

    /// <summary>By rarity, then by id.</summary>
    public IReadOnlyList<int> SortedCards
    {
        get
        {
            if (_sortedCards is null)
            {
                _sortedCards = [.. Cards];
                _sortedCards.InsertionSort(_sortedCards.Count, (one, other) => CardsComparison(one, other) < 0);
            }

            return _sortedCards;
        }
    }

    /// <summary>An id without a card equals every other, so this is no total order: library sorts may refuse it.</summary>
    public int CardsComparison(int firstId, int secondId)
    {
        if (!Storage.Cards.TryGetValue(firstId, out var first) || !Storage.Cards.TryGetValue(secondId, out var second))
        {
            return 0;
        }

        var byRarity = (first.Rarity?.SortOrder ?? 0).CompareTo(second.Rarity?.SortOrder ?? 0);
        return byRarity != 0 ? byRarity : firstId.CompareTo(secondId);
    }

    /// <summary>The league below; none for the lowest.</summary>
    public Leagues? GetPrevious() => Storage.SortedLeagues.PrevItem(this);

    /// <summary>The lowest rating that belongs to the league.</summary>
    public int GetRatingToAchieve() => GetPrevious() is { } previous ? previous.Rating + 1 : 0;

    public bool IsSeasonLeague() =>
        Storage.LeagueSettings.SeasonsStartLeague is { } start && Rating >= start.Rating;

    partial void AfterUpdate() => _sortedCards = null;

    public sealed partial class WinRewardData : ContentEntity
    {
        public Money Money;

        /// <summary>The most that a rating can rise by.</summary>
        [Above(0)] public float Rating;

        /// <summary>Points for the season's pass.</summary>
        [AtLeast(0)] public int BattleScore;
        public partial Bonuses? BonusId { get; }
    }

    public sealed partial class DefeatRewardData : ContentEntity
    {
        public Money Money;

        /// <summary>The most that a rating can fall by.</summary>
        [AtLeast(0)] public float Rating;
    }

    /// <summary>Given once, when the rating is first reached.</summary>
    public sealed partial class OnceRewardData : ContentEntity
    {
        [AtLeast(1)] public int Rating;
        [Required] public partial Bonuses? Bonus { get; }
    }

    /// <summary>How many leagues away a bot for co-op fights may come from.</summary>
    public sealed partial class SearchLimits : ContentEntity
    {
        [AtLeast(0)] public int Up;
        [AtLeast(0)] public int Down;
    }

    public sealed partial class BotLevelInfo : ContentEntity
    {
        [Required] public partial BotLevels? BotLevel { get; }
        [Required] public partial Bot? Bot { get; }
    }

    public sealed partial class RoundInfo : ContentEntity
    {
        /// <summary>Units that a player may place more at the start of the round.</summary>
        [AtLeast(0)] public int StartSummons;
        [AtLeast(0)] public int WinSummons;
        [AtLeast(0)] public int DefeatSummons;
        [AtLeast(0)] public int CastleHp;

        /// <summary>Factor of the castle's hit points.</summary>
        [Above(0)] public float CastleHpMod;

        /// <summary>Seconds.</summary>
        [Above(0)] public float PreparationTimer;
        [Above(0)] public float FightTimer;
    }

    public sealed partial class LeagueSpecialCellsOptions : ContentEntity
    {
        [IdOf<SpecialCells>] public List<int> ViewCells;
        public List<SpawnCellInfo> SpawnCells;
        [AtLeast(0)] public int KindCount;

        /// <summary>For each side.</summary>
        [AtLeast(0)] public int SpawnCount;

        public sealed partial class SpawnCellInfo : ContentEntity
        {
            [Required] public partial SpecialCells? Cell { get; }
            [AtLeast(0)] public float Weight;
        }
    }
}
