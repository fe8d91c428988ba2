using System.Text.RegularExpressions;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Finds records by what a test needs them for, and reads their amounts. So authors can change prices and rewards, and
/// add or remove records, without a change of the tests.
/// </summary>
internal static class ContentSearch
{
    /// <summary>Whether a text is this phrase, whatever has filled its places, such as {0}.</summary>
    public static bool IsPhrase(this Storage storage, string code, string text) =>
        Regex.IsMatch(text, $"^{Regex.Replace(Regex.Escape(storage.GetPhrase(code)), @"\\{\d}", ".*")}$");

    /// <summary>Returns how much of a currency the bundle gives for sure.</summary>
    public static int Sum(this Bonuses? bundle, MoneyId currency) => bundle?.Elements.Sum(element => element.Data.Sum(currency)) ?? 0;

    public static int Sum(this Bonus reward, MoneyId currency) =>
        reward.DataAsMoney is { } money && money.MoneyType?.Code == (int)currency ? money.Money : 0;

    /// <summary>Returns the bank's items that sell only an amount of gold for gems, in the bank's order.</summary>
    public static List<MobileBankItems> FindGold(this Storage storage) =>
        [.. FindMoney(storage, MoneyId.Gold).Where(static item => item.PriceIsInGame)];

    /// <summary>
    /// Returns the bank's items that sell only an amount of gems in the phone's store, in the bank's order.
    /// </summary>
    public static List<MobileBankItems> FindGems(this Storage storage) =>
        [.. FindMoney(storage, MoneyId.Gems).Where(static item => item.PriceIsExternal)];

    public static MobileBankItems FindChest(this Storage storage, MobileBankItems.BehaviourE behaviour) =>
        storage.MobileBankItems.Values.First(item => item.Behaviour == behaviour && item.GetLootbox() != null);

    /// <summary>Returns a rating that is higher than those of all made-up players on the leaderboard.</summary>
    public static int GetTopRating(this Storage storage) => 2 * storage.SortedLeagues[^1].GetRatingToAchieve();

    /// <summary>Returns the number of cards with which an adventure run begins.</summary>
    public static int CountStartDeck(this Storage storage) => int.Max(
        storage.AdventureSettings.StartDeckCardsCount, storage.AdventureSettings.InitStartDeck.Sum(static part => part.Count));

    /// <summary>Returns the first bot that players meet in duels and co-op battles, then the others.</summary>
    public static List<Content.Battle.Bot> FindBots(this Storage storage) =>
        [.. storage.SortedLeagues.SelectMany(static league => league.Bots).Select(static entry => entry.Bot!).Distinct()];

    /// <summary>
    /// Returns what a day of a calendar gives to players of a league. The currency is null if it gives cards.
    /// </summary>
    public static (MoneyId? Currency, int Count) Read(this DailyRewards.RewardsChoiceItem day, Leagues league)
    {
        return day.Rewards switch
        {
            DailyRewards.RewardsChoiceItem.MoneyStruct money => ((MoneyId)money.MoneyType!.Code, GetValue(money.Counts)),
            DailyRewards.RewardsChoiceItem.RandomCardStruct cards => (null, GetValue(cards.Counts)),
            DailyRewards.RewardsChoiceItem.CardStruct cards => (null, GetValue(cards.Counts)),
            _ => throw new NotSupportedException($"{day.Rewards} has no fixed amount"),
        };

        int GetValue(List<DailyRewards.RewardsChoiceItem.LeagueValuesStruct> counts) => counts.Find(range => range.Covers(league))!.Value;
    }

    private static IEnumerable<MobileBankItems> FindMoney(Storage storage, MoneyId currency) => storage.MobileBankItems.Values
        .Where(item => item.BonusBuy is { Elements: [var only] } && only.Data.Sum(currency) > 0).OrderBy(static item => item.Order);
}
