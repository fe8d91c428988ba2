using Kesh.Core.Collections;

namespace Kesh.Content.Economy;

/// <summary>A step of the league ladder. It decides what players can win and whom they meet.</summary>
[DictionaryTemplate(7, "leagues", "Leagues", "Лиги"), Titled, Localized]
public sealed partial class Leagues : ContentEntity
{
    /// <summary>The highest rating that belongs to the league.</summary>
    [AtLeast(1)] public int Rating;

    /// <summary>Position of the league on the ladder. The lowest league is 1.</summary>
    [AtLeast(1)] public int Ord;
    [Required] public WinRewardData WinReward;
    [Required] public DefeatRewardData DefeatReward;
    public List<OnceRewardData> RatingRewards;

    /// <summary>
    /// Whether players of this league usually meet only bots in duels. <see cref="MatchSettings.MatchingDuelOnlyBots"/>
    /// does the same for all leagues. Neither has an effect if <see cref="MatchSettings.DuelAlwaysUser"/> is set.
    /// </summary>
    public bool ForceBotMatching;
    [Share] public float BotMatchingChance;
    public bool MatchingOnlyInsideLeague;
    public int ForceBotMatchingAfterDefeat;

    /// <summary>
    /// Victories in a row over bots of the player's bot level after which this level rises by one; 0 for never. With
    /// defeats in between, it takes more victories.
    /// </summary>
    [AtLeast(0)] public int WinStreak;

    /// <summary>
    /// Defeats in a row against bots of the player's bot level after which this level falls by one; 0 for never. With
    /// victories in between, it takes more defeats.
    /// </summary>
    [AtLeast(0)] public int LoseStreak;
    public SearchLimits SearchExtendLimits;
    public partial Bonuses? CoopPvPRoundBonusId { get; }
    public partial Bonuses? CoopPvPWinBonusId { get; }

    /// <summary>Cards that the league unlocks.</summary>
    [IdOf<Cards>] public List<int> Cards;
    [Required] public List<BotLevelInfo> Bots;
    [Asset(AssetKind.Picture), Required] public string IconPath;
    public bool ShowRewardHand;

    /// <summary>The rounds of duels and of adventure battles, with one entry for each round.</summary>
    [Required] public List<RoundInfo> Rounds;
    public partial Lootboxes? EndSeasonLootbox { get; }
    public LeagueSpecialCellsOptions SpecialCellsOptions;

    private List<int>? _sortedCards;

    /// <summary>The cards that this league unlocks, sorted by rarity and then by id.</summary>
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

    /// <summary>
    /// Compares two cards by rarity and then by id. An id without a card counts as equal to every other id, so a list
    /// that contains one may stay unsorted.
    /// </summary>
    public int CardsComparison(int firstId, int secondId)
    {
        if (!Storage.Cards.TryGetValue(firstId, out var first) || !Storage.Cards.TryGetValue(secondId, out var second))
        {
            return 0;
        }

        var byRarity = (first.Rarity?.SortOrder ?? 0).CompareTo(second.Rarity?.SortOrder ?? 0);
        return byRarity != 0 ? byRarity : firstId.CompareTo(secondId);
    }

    /// <summary>Returns the league below, or null for the lowest one.</summary>
    public Leagues? GetPrevious() => Storage.SortedLeagues.PrevItem(this);

    /// <summary>Returns the lowest rating that belongs to the league.</summary>
    public int GetRatingToAchieve() => GetPrevious() is { } previous ? previous.Rating + 1 : 0;

    /// <summary>Returns the bot levels for which the league has bots, the easiest first.</summary>
    public List<BotLevels> GetBotLevels() =>
        [.. Bots.Select(static entry => entry.BotLevel).OfType<BotLevels>().Distinct().OrderBy(static level => level.Difficulty)];

    /// <summary>
    /// Returns the league's bot level that is closest to the player's. If two are equally close, it is the easier one.
    /// Returns null if the league has no bots.
    /// </summary>
    /// <param name="playerLevel">Id of the player's bot level.</param>
    public BotLevels? FindBotLevel(int playerLevel)
    {
        var difficulty = Storage.BotLevels.GetValueOrDefault(playerLevel)?.Difficulty ?? 0;
        return GetBotLevels().MinBy(level => Math.Abs(level.Difficulty - difficulty));
    }

    /// <summary>
    /// Returns the league's bots for players of this bot level. If there are none, it returns those of the closest
    /// level.
    /// </summary>
    /// <param name="playerLevel">Id of the player's bot level.</param>
    public List<Bot> FindBots(int playerLevel)
    {
        var level = FindBotLevel(playerLevel);
        return [.. Bots.Where(entry => entry.BotLevel == level).Select(static entry => entry.Bot).OfType<Bot>()];
    }

    public bool IsSeasonLeague() =>
        Storage.LeagueSettings.SeasonsStartLeague is { } start && Rating >= start.Rating;

    partial void AfterUpdate() => _sortedCards = null;

    public sealed partial class WinRewardData : ContentEntity
    {
        public Money Money;

        /// <summary>The most that a victory can add to the rating.</summary>
        [Above(0)] public float Rating;

        /// <summary>Maximum number of tokens that one victory turns into points for the battle pass.</summary>
        [AtLeast(0)] public int BattleScore;
        public partial Bonuses? BonusId { get; }
    }

    public sealed partial class DefeatRewardData : ContentEntity
    {
        public Money Money;

        /// <summary>The most that a defeat can take from the rating.</summary>
        [AtLeast(0)] public float Rating;
    }

    /// <summary>A reward that a player can take once, after they have reached the rating.</summary>
    public sealed partial class OnceRewardData : ContentEntity
    {
        [AtLeast(1)] public int Rating;
        [Required] public partial Bonuses? Bonus { get; }
    }

    /// <summary>
    /// Number of leagues above and below the player's own that a search for opponents and partners includes at first.
    /// The server ignores it if <see cref="MatchingOnlyInsideLeague"/> is set.
    /// </summary>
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
        /// <summary>
        /// Number of new units that a player may place in the round. Unused ones from earlier rounds and the extra ones
        /// for the previous round's result are added.
        /// </summary>
        [AtLeast(0)] public int StartSummons;
        [AtLeast(0)] public int WinSummons;
        [AtLeast(0)] public int DefeatSummons;
        [AtLeast(0)] public int CastleHp;

        /// <summary>Factor for the castle's hit points.</summary>
        [Above(0)] public float CastleHpMod;

        /// <summary>
        /// Time that players have to place their cards in a duel, in seconds. The battle's rules add a second to it.
        /// </summary>
        [Above(0)] public float PreparationTimer;
        [Above(0)] public float FightTimer;
    }

    public sealed partial class LeagueSpecialCellsOptions : ContentEntity
    {
        [IdOf<SpecialCells>] public List<int> ViewCells;
        public List<SpawnCellInfo> SpawnCells;
        [AtLeast(0)] public int KindCount;

        /// <summary>Number of special cells of each kind on each half of the grid.</summary>
        [AtLeast(0)] public int SpawnCount;

        public sealed partial class SpawnCellInfo : ContentEntity
        {
            [Required] public partial SpecialCells? Cell { get; }
            [AtLeast(0)] public float Weight;
        }
    }
}
