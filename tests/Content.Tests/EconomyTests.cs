/*
 * Checks the typed objects that are built over JSON content: quest targets, reset days, leagues,
 * offers, rewards and chests. Each test puts small JSON files into the storage under their names,
 * then reads an object from a storage collection or builds one directly from the storage and a
 * JSON fragment. The storage is passed along because values refer to entries of other files, such
 * as a card's rarity or a league's rating. xUnit makes a new instance of the class for each test,
 * so every test starts with its own storage and has to add the files it needs.
 */
using System.Text.RegularExpressions;
using Kesh.Content.Economy;

namespace Kesh.Content.Tests;

public class EconomyTests
{
    private readonly Storage _storage = new();

    [Fact]
    public void The_name_of_the_statistic_decides_the_type_of_a_quests_target()
    {
        // The value 3 has to find the league with "ord" 3, whose id is 7. Another league has the
        // id 3, so a lookup by id would give the wrong league and fail here.
        _storage.AddFileBinary("leagues", Data.Of("""{"a": {"id": 3, "ord": 1}, "b": {"id": 7, "ord": 3}}"""));
        var league = new TargetQuests(_storage, Data.Of("""{"statisticId": "LEAGUE", "value": 3}"""));
        Assert.Equal((true, 7), (league.DataIsLEAGUE, league.DataAsLEAGUE?.Value?.Id));

        var win = new TargetQuests(_storage, Data.Of("""{"statisticId": "FIGHT_WIN", "objectId": "duel", "value": 5}""")).DataAsFIGHTWIN!;
        Assert.Equal((5, TargetQuests.FightTypesE.duel), (win.Value, win.ObjectId));
        // Names are matched with their case: the lower-case name gives no data, and no exception
        // either.
        Assert.Null(new TargetQuests(_storage, Data.Of("""{"statisticId": "fight_win"}""")).Data);
        // Adding or removing a target type breaks this line until the number is changed too.
        Assert.Equal(44, Enum.GetValues<TargetQuests.TargetTypesE>().Length);
    }

    [Fact]
    public void Flags_are_read_from_the_sum_of_their_bits()
    {
        // 65 is 64 + 1, so exactly two bits are set, and they must come out as Monday and Sunday.
        // The behaviour is missing in the JSON and falls back to None.
        var type = new QuestTypes(_storage, Data.Of("""{"resetDays": 65}"""));
        Assert.True(type is { ResetDaysMonday: true, ResetDaysSunday: true, ResetDaysTuesday: false, Behaviour: QuestTypes.BehaviourE.None });
        // Sunday comes first because DayOfWeek.Sunday is 0 and GetValues sorts by value.
        Assert.Equal([DayOfWeek.Sunday, DayOfWeek.Monday], Enum.GetValues<DayOfWeek>().Where(type.IsResetDay));
    }

    [Fact]
    public void A_league_sorts_its_cards_again_when_it_is_reloaded()
    {
        _storage.AddFileBinary(
            "cardRarity", Data.Of("""{"a": {"id": 1, "rarity": "Rare", "sortOrder": 2}, "b": {"id": 2, "rarity": "Common", "sortOrder": 1}}"""));
        _storage.AddFileBinary(
            "cards", Data.Of("""{"a": {"id": 1, "rarity": "Rare"}, "b": {"id": 2, "rarity": "Common"}, "c": {"id": 3, "rarity": "Common"}}"""));
        _storage.AddFileBinary("leagueSettings", Data.Of("""{"seasonsStartLeague": 2, "seasonDuration": {"value": 60}}"""));
        _storage.AddFileBinary("leagues", Data.Of("""{"a": {"id": 1, "rating": 100, "cards": {"x": 3, "y": 1, "z": 2}}, "b": {"id": 2, "rating": 200}}"""));
        // Common has the sort order 1 and Rare 2, so cards 2 and 3 precede card 1. Within a rarity
        // the lower id goes first, though the JSON names 3 before 2.
        Assert.Equal([2, 3, 1], _storage.Leagues[1].SortedCards);

        // Adding a file under the same name updates the entries it contains, so an order computed
        // before must not be kept. The cards are a list this time, which is read like the object
        // above.
        _storage.AddFileBinary("leagues", Data.Of("""{"a": {"id": 1, "rating": 100, "cards": [1, 3]}}"""));
        Assert.Equal([3, 1], _storage.Leagues[1].SortedCards);
        // League 2 is still there although the second file lacks it. A league starts one point
        // above the rating of the one before: 100 + 1 = 101, and the first starts at 0.
        Assert.Equal([(0, false), (101, true)], _storage.SortedLeagues.Select(league => (league.GetRatingToAchieve(), league.IsSeasonLeague())));
        Assert.Equal(TimeSpan.FromMinutes(1), _storage.LeagueSettings.SeasonDuration);
    }

    [Fact]
    public void Items_have_the_price_for_the_given_platform()
    {
        _storage.AddFileBinary("platforms", Data.Of("""{"a": {"id": 1, "code": "ios"}, "b": {"id": 2, "code": "android"}}"""));
        _storage.AddFileBinary("offers", Data.Of("""
            {"a": {"id": 1, "type": {"choice": "bankDaily"},
                "price": {"choice": "external", "rates": [{"rateId": "x.ios", "platform": "ios"}, {"rateId": "x", "platform": "android"}]}},
             "b": {"id": 2, "price": {"choice": "external", "rates": [{"rateId": "y", "platform": "ios"}]}},
             "c": {"id": 3, "price": {"choice": "inGame", "money": 5}}}
            """));
        IBankItem[] items = [.. _storage.Offers.Values];
        // The platform picks the rate, so it has to be set before ExternalPrice is read.
        Array.ForEach(items, item => item.InitializeByPlatform("android"));

        // Offer 2 has a rate for ios only and gets an empty price rather than null. Null is left
        // for offer 3, which isn't sold for an external price at all.
        Assert.Equal(["x", "", null], items.Select(item => item.ExternalPrice?.RateId));
        Assert.Equal(("x", ""), (_storage.Offers[1].PriceAsExternal?.Sku, _storage.Offers[2].PriceAsExternal?.Sku));
        Assert.True(items[1].ExternalPrice is { IsEmpty: true, IsActual: false, LocalizedPrice: "<color=red><empty>" });
        // TypeAsCooldown isn't null even for another type, so test TypeIsCooldown to learn the
        // type.
        Assert.True(_storage.Offers[1] is { TypeIsBankDaily: true, TypeIsCooldown: false, TypeAsCooldown: not null });
    }

    [Fact]
    public void Rewards_have_the_right_count()
    {
        _storage.AddFileBinary("moneyTypes", Data.Of("""{"a": {"id": 1, "code": 2, "title": "Gold"}}"""));
        var gold = new Bonus(_storage, Data.Of("""{"choice": "money", "money": 100, "moneyType": 2}"""));
        // The money type is found by its code 2, not by its id 1.
        Assert.Equal((100, "Bonus (Money): 100 of Gold (2)"), (gold.GetCount(), gold.ToString()));
        Assert.Equal(1, new Bonus(_storage, Data.Of("""{"choice": "emoji"}""")).GetCount());
        Assert.Equal(0, new Bonus(_storage, Data.Of("""{"choice": "item", "count": 3}""")).GetCount());
        Assert.Equal(0, new Bonus(_storage, Data.Of("{}")).GetCount());

        var card = new Bonus(_storage, Data.Of("""{"choice": "card", "count": 4}""")).DataAsCard!;
        Assert.Equal(4, card.RealCount);
        // Zero must be kept as a real value and not be taken for "not set", which would bring back
        // the 4 from Count.
        card.RealCount = 0;
        Assert.Equal((0, 4), (card.RealCount, card.Count));
    }

    [Fact]
    public void The_players_highest_league_decides_how_many_cards_of_a_chest_they_can_replace()
    {
        _storage.AddFileBinary("leagues", Data.Of("""{"a": {"id": 1, "rating": 100}, "b": {"id": 2, "rating": 200}, "c": {"id": 3, "rating": 300}}"""));
        _storage.AddFileBinary(
            "cardRarity", Data.Of("""{"a": {"id": 1, "rarity": "Rare", "sortOrder": 2}, "b": {"id": 2, "rarity": "Common", "sortOrder": 1}}"""));
        var chest = new Lootboxes(_storage, Data.Of("""
            {"numberReplacements": {"1": 3, "2": 1},
                "dropCards": [{"cards": [{"rarity": "Rare", "chance": 0.5, "count": 2}, {"rarity": "Common", "chance": 1, "count": 7}]}]}
            """));

        // The leagues start at 0, 101 and 201. A rating of 150 is in league 2, which has 1
        // replacement; 250 is in league 3, which has no entry and so gives 0.
        Assert.Equal([1, 0], new[] { 150, 250 }.Select(rating => chest.GetReplacementsCount(new FakePlayer { RatingMax = rating })));
        Assert.Equal([3, 1], chest.NumberReplacements.Select(entry => entry.Count));
        var drops = chest.DropCards[0];
        // SortedCards goes by the sort order of the rarity, while Cards, checked next, keeps the
        // order of the JSON.
        Assert.Equal([7, 2], drops.SortedCards.Select(line => line.Count));
        // A chance below 1 may drop nothing, so its text is a range from 0; a chance of 1 shows
        // just the count. The pattern strips the markup tags around the numbers.
        Assert.Equal(["×0 - ×2", "×7"], drops.Cards.Select(line => Regex.Replace(line.CountText, "<[^>]*>", "")));
    }
}
