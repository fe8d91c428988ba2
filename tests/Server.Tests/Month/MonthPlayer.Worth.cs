/*
 * Estimates in gold what rewards should give on average, without sending anything to the server.
 * The results end up in the diary as promised income, next to what the player really received. The
 * overloads of Worth call each other, because a bundle can contain chests and other bundles, and a
 * chest can contain bonuses. They read the player's present league and state, so the moment of the
 * call matters: rewards are valued before they are taken, but fights after their result.
 */
using Kesh.Content.Adventure;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Month;

/// <content>
/// The average value of rewards according to the content, in gold. A point for the battle pass counts as 1 gold. If the
/// player gets much more or less, the server pays wrongly.
/// </content>
internal sealed partial class MonthPlayer
{
    /// <summary>
    /// Elements that the player may not get now are dropped first, so they don't dilute the shares
    /// of the others. A missing bundle is worth 0.
    /// </summary>
    private double Worth(Bonuses? bundle)
    {
        var elements = bundle?.Elements.FindAll(element => Player.Satisfies(element.Restrictions, Clock.Now)) ?? [];
        // With weights, one element is drawn: chances of 1 and 3 for values of 100 and 20 give 25
        // + 15 = 40. With chances, each element counts by its percentage, at most 100. Otherwise
        // the player gets all of them in full.
        return elements.Sum(element => Worth(element.Data) * bundle!.Behaviour switch
        {
            Bonuses.BehaviourE.weight => (double)element.Chance / elements.Sum(static other => other.Chance),
            Bonuses.BehaviourE.chance => Math.Min(1, element.Chance / 100d),
            _ => 1,
        });
    }

    /// <summary>
    /// The order of the cases matters, because the general case for cards would also match a
    /// particular card. A count of 0 for another bundle still means once. Kinds that aren't listed,
    /// and skills other than points for the pass, are worth 0.
    /// </summary>
    private double Worth(Bonus reward) => reward.Data switch
    {
        Bonus.BonusSkill { Skill.Code: Skill.BattlePassScores, Func: Bonus.BonusSkill.BonusSkillChangeFunctionE.add } points => points.Value,
        Bonus.BonusBattlePassPoints points => points.Value,
        Bonus.BonusMoney money => WorthOfMoney(money.MoneyType, money.Money),
        Bonus.BonusCard { CardId: { } card } cards => WorthOfCard(card, cards.Count),
        Bonus.BonusCard cards => WorthOfCards(cards.Rarity, cards.Count),
        Bonus.BonusAnotherBonus other => Worth(other.Bonus) * Math.Max(1, other.Count),
        Bonus.BonusLootbox chest => Worth(chest.LootboxId),
        _ => 0,
    };

    private double Worth(Lootboxes? chest)
    {
        // The contents of a chest depend on the player's league, and a chest without contents for
        // it is worth 0. The chance of cards is a fraction here, not a percentage as in a bundle.
        var league = _storage.FindMyLeague(Player);
        return chest?.DropCards.Find(drop => drop.LeagueId == league) is { } drop
            ? drop.Money.Sum(static money => Worth(money.Data)) + drop.Bonus.Sum(Worth)
                + drop.Cards.Sum(cards => WorthOfCards(cards.Rarity, cards.Count) * Math.Min(1, cards.Chance))
            : 0;
    }

    private static double Worth(Money.MoneyStruct money) => WorthOfMoney(money.MoneyType, money.Money);

    /// <summary>
    /// Other currencies, such as keys, count as 0, and so does a missing one. A chest bought with
    /// keys therefore appears at its full value, with nothing taken off for the price.
    /// </summary>
    private static double WorthOfMoney(MoneyType? currency, int amount) =>
        amount * ((MoneyId?)currency?.Code switch { MoneyId.Gold => 1, MoneyId.Gems => Diary.GoldForGem, MoneyId.DoubleToken => 1, _ => 0 });

    /// <summary>
    /// Holdings uses the same prices, which makes promised and received cards comparable.
    /// </summary>
    private static double WorthOfCard(Cards card, int count) => count * Diary.PriceOf($"{card.Rarity!.Rarity}");

    /// <summary>
    /// Returns the value of random cards. Players get less rare ones if their league has none of this rarity.
    /// </summary>
    private double WorthOfCards(CardRarity? rarity, int count) => count * Diary.PriceOf($"{_storage.FindRandomRarity(rarity, Player)!.Rarity}");

    private double WorthOfDay()
    {
        // A player without a valid calendar gets the value of the first one by order.
        var calendar = _storage.DailyRewards.GetValueOrDefault(State.GetInt("dailyRewardsId"))
            ?? _storage.DailyRewards.Values.MinBy(static week => week.Order)!;
        // The amount depends on the league that was promised, which can differ from the player's
        // present league.
        var league = _storage.FindPromisedLeague(Player, State.GetInt("dailyRewardsLeagueId", -1))!;
        // The index in the state begins at 1, so the default of 1 leads to the first day.
        return calendar.Rewards[State.GetInt("dailyRewardsIndex", 1) - 1].Rewards switch
        {
            DailyRewards.RewardsChoiceItem.MoneyStruct money => WorthOfMoney(money.MoneyType, Find(money.Counts)),
            DailyRewards.RewardsChoiceItem.CardStruct cards => WorthOfCard(cards.CardId!, Find(cards.Counts)),
            DailyRewards.RewardsChoiceItem.RandomCardStruct cards => WorthOfCards(cards.CardRarity, Find(cards.Counts)),
            DailyRewards.RewardsChoiceItem.LootboxStruct chest => Worth(chest.LootboxId),
            _ => 0,
        };

        // Takes the first amount that covers the league; without one the gift is worth 0.
        int Find(List<DailyRewards.RewardsChoiceItem.LeagueValuesStruct> amounts) => amounts.Find(amount => amount.Covers(league))?.Value ?? 0;
    }

    private double WorthOfTask(string id, Amf goal) => _storage.AdventureTasks[int.Parse(id)].Stages[goal.GetInt("stage") - 1].Reward.Sum(Worth);

    /// <summary>Returns the offer for videos that is running now; null if there is none.</summary>
    private Offers? FindVideoOffer() => _storage.Offers.Values.FirstOrDefault(offer => offer is { TypeIsAd: true, PriceIsAd: true }
        && Map("offers").ContainsKey($"{offer.Id}") && Map("offers")[$"{offer.Id}"].GetDouble("duration") > Clock.Now.ToUnixTimeSeconds());

    /// <summary>Returns the value of what the next video for the offer gives.</summary>
    private double WorthOfVideo(Offers offer) => Worth(offer.TypeAsAd!.BonusId)
        + (Map("offers")[$"{offer.Id}"].GetInt("adCnt") + 1 >= offer.PriceAsAd!.Value ? Worth(offer.BonusId) : 0);

    /// <summary>Returns the value of a fight that has just ended.</summary>
    private double WorthOfFight(string type, Match match)
    {
        // Duels pay by the league of the current rating, which already includes this result. The
        // other types pay by League.
        var (league, highest) = (_storage.FindLeagueByRating(Player.Rating)!, League);
        // Co-op pays for won rounds even in a lost match: one won round gives one round bonus,
        // while three and a victory give three and the bonus for winning. A lost adventure match
        // gives nothing.
        return type switch
        {
            "duel" when match.IsWon => Worth(league.WinReward.Money.Data) + Worth(league.WinReward.BonusId),
            "duel" => Worth(league.DefeatReward.Money.Data),
            "coop" => (match.Rounds.Count(static round => round.IsWon) * Worth(highest.CoopPvPRoundBonusId))
                + (match.IsWon ? Worth(highest.CoopPvPWinBonusId) : 0),
            _ when match.IsWon => Worth(FindDifficulty(match)?.BonusId) + Worth(highest.WinReward.Money.Data),
            _ => 0,
        };
    }

    /// <summary>
    /// A map pays only for a won match, and its bonus is the one for the difficulty of the beaten
    /// bot.
    /// </summary>
    private double WorthOfTreasure(int map, Match match) => match.IsWon && _storage.Items.GetValueOrDefault(map)?.Type is Item.TreasureMapItem item
        ? Worth(item.Bonuses.Find(entry => entry.Difficulty == FindDifficulty(match))?.BonusId)
        : 0;

    /// <summary>
    /// Null for a bot that doesn't belong to adventures.
    /// </summary>
    private AdventureDifficulty? FindDifficulty(Match match) => (_storage.Bots[match.BotId].Type as Bot.AdventureBot)?.Difficulty;
}
