/*
 * Tests the conditions that decide what a player may see or buy. The constructor gives one
 * FakePlayer to a RestrictionChecker and fills a storage with two cards and three leagues; the
 * helper Restrictions wraps conditions into a single group with a check type. The tests cover
 * single conditions, groups, remembered failures and, at the end, the bank's chest items, which
 * apply such conditions to the same player.
 */
using Kesh.Content.Economy;
using Kesh.Runtime;
using static Kesh.Content.Economy.RestrictionType.Restriction.ConditionStruct;

namespace Kesh.Content.Tests;

public class RestrictionTests
{
    /// <summary>
    /// The player has 100 of money 2, so this condition fails. Of the two league conditions, the
    /// player meets Here and fails Elsewhere.
    /// </summary>
    private const string Poor = """{"condition": {"choice": "money", "moneyType": 2, "min": 5000}}""";
    private const string Here = """{"condition": {"choice": "league", "min": 2, "max": 2}}""";
    private const string Elsewhere = """{"condition": {"choice": "league", "min": 3, "max": 3}}""";

    private readonly Storage _storage = new();
    private readonly FakePlayer _player = new() { Rating = 150, RatingMax = 250, Money = { [2] = 100 }, Skills = { ["WINS"] = 7 }, Cards = { 12 } };
    private readonly RestrictionChecker _checker;

    public RestrictionTests()
    {
        _checker = new RestrictionChecker(_player);
        _storage.AddFileBinary("cards", Data.Of("""{"a": {"id": 12}, "b": {"id": 13}}"""));
        // The league conditions compare "ord" (1 to 3) and not the ids (11 to 13), which are
        // different so that a mix-up would show.
        _storage.AddFileBinary("leagues", Data.Of("""
            {"a": {"id": 11, "ord": 1, "rating": 100}, "b": {"id": 12, "ord": 2, "rating": 200}, "c": {"id": 13, "ord": 3, "rating": 300}}
            """));
    }

    /// <summary>
    /// For money, with 100 owned, a "max" of -1 sets no upper limit, but -5 is a limit that fails.
    /// A "max" of 0 passes with "min" 100 and fails with "min" 0. For skills 0 is a real limit: 7
    /// wins fail between 5 and 0. Money and skills the player lacks count as 0.
    /// </summary>
    [Theory]
    [InlineData("""{"choice": "money", "moneyType": 2, "min": 100, "max": 0}""", true)]
    [InlineData("""{"choice": "money", "moneyType": 2, "min": 101, "max": -1}""", false)]
    [InlineData("""{"choice": "money", "moneyType": 2, "min": 10, "max": -1}""", true)]
    [InlineData("""{"choice": "money", "moneyType": 2, "min": 10, "max": -5}""", false)]
    [InlineData("""{"choice": "money", "moneyType": 2, "min": 0, "max": 0}""", false)]
    [InlineData("""{"choice": "money", "moneyType": 1, "min": 0, "max": 0}""", true)]
    [InlineData("""{"choice": "league", "min": 2, "max": 2}""", true)]
    [InlineData("""{"choice": "league", "min": 3, "max": 0}""", false)]
    [InlineData("""{"choice": "hasCard", "cardId": 12}""", true)]
    [InlineData("""{"choice": "hasCard", "cardId": 13}""", false)]
    [InlineData("""{"choice": "skill", "skill": "WINS", "min": 7, "max": 7}""", true)]
    [InlineData("""{"choice": "skill", "skill": "WINS", "min": 5, "max": 0}""", false)]
    [InlineData("""{"choice": "skill", "skill": "LOSSES", "min": 0, "max": 0}""", true)]
    public void Conditions_are_checked_against_the_player(string condition, bool expected)
    {
        Assert.Equal(expected, _checker.IsSatisfied(Restrictions("and", $$"""{"condition": {{condition}}}""")));
        // Every case runs again inverted, so an expected false must turn into true and the
        // reverse.
        Assert.Equal(!expected, _checker.IsSatisfied(Restrictions("and", $$"""{"condition": {{condition}}, "invert": true}""")));
    }

    [Fact]
    public void The_first_failed_condition_is_remembered()
    {
        // Here passes, so Poor is the first to fail; Elsewhere would fail too but comes later.
        Assert.Equal(ConditionTypesE.Money, _checker.GetFailedCondition(Restrictions("and", Here, Poor, Elsewhere))?.ConditionType);

        var either = Restrictions("or", Poor, Here);
        // One alternative passes, so the group as a whole has no failed condition.
        // FirstFailedCondition still keeps the money condition that failed on the way, so it can
        // be set although the check passed.
        Assert.Null(_checker.GetFailedCondition(either));
        Assert.IsType<MoneyRestriction>(_checker.FirstFailedCondition?.ConditionObject);
        // This lists each failed condition in order, even though Here lets the whole group pass.
        Assert.Equal([ConditionTypesE.Money, ConditionTypesE.League],
            _checker.GetAllFailedConditions(Restrictions("or", Poor, Here, Elsewhere)).Select(failed => failed!.ConditionType));
    }

    /// <summary>
    /// No groups at all and one group without conditions are different inputs. A group with an
    /// empty check type passes like "and", while "or" needs at least one condition that holds.
    /// </summary>
    [Fact]
    public void An_empty_list_of_conditions_passes_and_an_empty_list_of_alternatives_fails()
    {
        Assert.True(_checker.IsSatisfied([]));
        Assert.True(_checker.IsSatisfied(Restrictions("")));
        Assert.False(_checker.IsSatisfied(Restrictions("or")));
    }

    [Fact]
    public void A_condition_that_the_game_cannot_check_fails_or_throws()
    {
        using var silence = Log.AddSink(static (_, _) => { });
        // A "buildNum" condition fails even with "invert", so inverting can't turn an impossible
        // check into a pass. The unknown "moon" throws instead.
        Assert.False(_checker.IsSatisfied(Restrictions("and", """{"condition": {"choice": "buildNum"}, "invert": true}""")));
        Assert.Throws<NotImplementedException>(() => _checker.IsSatisfied(Restrictions("and", """{"condition": {"choice": "moon"}}""")));
    }

    [Fact]
    public void The_bank_lists_a_players_chests_in_order_without_those_it_cannot_check()
    {
        using var silence = Log.AddSink(static (_, _) => { });
        _storage.AddFileBinary("bonuses", Data.Of("""
            {"a": {"id": 1, "elements": [{"data": {"choice": "lootbox", "lootboxId": 4}}]},
             "b": {"id": 2, "elements": [{"data": {"choice": "money"}}]}}
            """));
        _storage.AddFileBinary("lootboxes", Data.Of("""{"a": {"id": 4}}"""));
        // Only items 1 to 3 can be listed: "coins" gives money and no chest, "higher" needs the
        // third league, and "broken" has a condition that can't be checked, which must not stop
        // the listing of the others.
        _storage.AddFileBinary("mobileBankItems", Data.Of($$$"""
            {"dear": {"id": 1, "order": 1, "bonusBuy": 1, "behaviour": "fortune", "price": {"choice": "inGame", "money": 100}},
             "cheap": {"id": 2, "order": 1, "bonusBuy": 1, "behaviour": "keys", "price": {"choice": "inGame", "money": 50}},
             "plain": {"id": 3, "order": 1, "bonusBuy": 1, "price": {"choice": "inGame", "money": 900}},
             "coins": {"id": 4, "bonusBuy": 2},
             "higher": {"id": 5, "bonusBuy": 1, "conditions": [{"conditions": [{{{Elsewhere}}}]}]},
             "broken": {"id": 6, "bonusBuy": 1, "conditions": [{"conditions": [{"condition": {"choice": "skip"}}]}]}}
            """));

        // All three have the same "order". The item without a behaviour comes first in spite of
        // its price of 900, then the one for 50 before the one for 100.
        Assert.Equal([3, 2, 1], MobileBankItems.GetChestItemsAllowed(_storage, _player).Select(item => item.Id));
        Assert.Equal([2], MobileBankItems.GetChestItemsAllowed(_storage, _player, [MobileBankItems.BehaviourE.keys]).Select(item => item.Id));
        Assert.Equal(4, _storage.MobileBankItems[1].GetLootbox()?.Id);

        var higher = _storage.MobileBankItems[5];
        Assert.True(higher.CanShow(_player));
        higher.SetShowed(_player);
        // Showing the item stores "2" for this player, which is not enough to hide it. A stored
        // "3" hides it, and a further SetShowed must not lower that value to "2".
        Assert.Equal("2", _player.Values["LootboxAnnounceViewedLevel"]);
        Assert.True(higher.CanShow(_player));
        _player.Values["LootboxAnnounceViewedLevel"] = "3";
        higher.SetShowed(_player);
        Assert.False(higher.CanShow(_player));
        Assert.Equal("3", _player.Values["LootboxAnnounceViewedLevel"]);
    }

    /// <summary>
    /// Builds a list with one group. The check type and the conditions go into the JSON as they
    /// are, so every condition must be a complete object; without conditions the group exists but
    /// is empty.
    /// </summary>
    private List<RestrictionType> Restrictions(string checkType, params string[] conditions) => new Restrictions(_storage, Data.Of(
        $$"""[{"checkType": "{{checkType}}", "conditions": [{{string.Join(',', conditions)}}]}]""")).Data;
}
