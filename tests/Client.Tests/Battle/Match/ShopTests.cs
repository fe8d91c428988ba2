/*
 * Checks how hands are drawn from a deck, how cards leave a hand and return to it, and how a deck
 * is sorted. ShopRoll draws single cards, its CanDeal judges hands that were already drawn, and
 * Player holds a hand together with the number of summons left. Drawing and judging must follow
 * the same rule, so one test feeds drawn hands straight into CanDeal. The constructor enters a
 * battle first, because the tests take their decks and cards from that match.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.User;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class ShopTests : IDisposable
{
    private readonly MatchFixture _match = new();

    public ShopTests() => _match.EnterBattle();

    public void Dispose() => _match.Dispose();

    [Fact]
    public void The_first_round_deals_no_card_twice_and_later_rounds_deal_none_too_often()
    {
        var player = _match.Teams.Self;
        player.Summons.Value = player.Deck.Count;
        player.FillBattleShop(null);
        Assert.Equal(player.Deck.Count, player.ShopData.Cards.DistinctBy(card => card.CardId).Count());
        Assert.Equal(Enumerable.Range(400, player.Deck.Count), player.ShopData.Cards.Select(card => card.UniqId));

        player.RoundFinished();
        // The first hand gave each card one copy, so this many more bring each card exactly to the
        // limit. With a limit of 3, the new hand must hold two of each.
        player.Summons.Value *= _match.Storage.GameSettings.SameUnitsLimit - 1;
        player.FillBattleShop(null);
        Assert.All(
            player.ShopData.Cards.CountBy(card => card.CardId),
            card => Assert.Equal(_match.Storage.GameSettings.SameUnitsLimit - 1, card.Value));
    }

    /// <summary>
    /// Games check with this rule the hands that another player's game has dealt. An honest player must never count as
    /// a cheater, not even with a small deck.
    /// </summary>
    [Fact]
    public void Every_hand_that_is_drawn_counts_as_possible()
    {
        // The fixed seed makes a failure repeatable.
        var random = new Random(5);
        var limit = _match.Storage.GameSettings.SameUnitsLimit;
        for (var battle = 0; battle < 3000; battle++)
        {
            // One to eight cards, but never none, as GetNextCardUnit returns null for an empty
            // deck.
            List<CardInfo> deck = [.. _match.Teams.Self.Deck.Take(random.Next(1, 9))];
            var (roll, earlier) = (new ShopRoll(_match.Storage, deck), new List<int>());
            for (var round = 0; round < 7; round++)
            {
                int[] hand = [.. Enumerable.Range(0, random.Next(10)).Select(_ => roll.GetNextCardUnit()!.CardId)];
                // The first hand is drawn before AllowRepetitions is called, so it has to be
                // judged with a limit of 1. Hands may be empty too.
                Assert.True(ShopRoll.CanDeal(hand, earlier, deck, round == 0 ? 1 : limit), $"{string.Join(' ', earlier)} | {string.Join(' ', hand)}");
                earlier.AddRange(hand);
                roll.AllowRepetitions();
            }
        }
    }

    /// <summary>The deck has the cards a and b.</summary>
    /// <param name="earlier">Cards that the player was dealt before.</param>
    /// <param name="limit">Maximum number of copies of one card, while the other card is below it.</param>
    [Theory]
    [InlineData("", "ba", 1, true)]
    [InlineData("", "aa", 1, false)]
    [InlineData("aa", "a", 3, true)]
    [InlineData("aa", "aa", 3, false)]
    [InlineData("aaabb", "a", 3, false)]
    [InlineData("aaabb", "ab", 3, true)]
    [InlineData("aaabbb", "a", 3, true)]
    public void A_hand_with_one_copy_of_a_card_too_many_counts_as_impossible(string earlier, string hand, int limit, bool isPossible)
    {
        List<CardInfo> deck = [.. _match.Teams.Self.Deck.Take(2)];
        // The order within a hand doesn't matter. After "aaabb" with a limit of 3, "ab" is
        // possible because b can come first: then both cards are at the limit, and a may be dealt
        // again. A single a isn't possible, as b is still below the limit.
        Assert.Equal(isPossible, ShopRoll.CanDeal([.. hand.Select(Id)], earlier.Select(Id), deck, limit));

        int Id(char card) => deck[card - 'a'].CardId;
    }

    [Fact]
    public void Placing_a_card_takes_one_from_the_hand_while_the_player_may_place_more()
    {
        var player = _match.Teams.Self;
        player.Summons.Value = 1;
        player.FillBattleShop([new ScriptedCard(1, 0, new Coords(0, 1)), new ScriptedCard(1, 0, default)]);
        Assert.True(player.ShopData.Cards[0].HasCoordValue);
        var sold = player.ShopData.Cards[0];

        // There is no card 2 in the hand, so nothing happens. The first purchase of card 1 takes
        // the unit 400 and the only summon, and the second finds no summon left, so 401 stays.
        player.OnBuyCardUnit(2);
        player.OnBuyCardUnit(1);
        player.OnBuyCardUnit(1);
        Assert.Equal((0, 401), (player.Summons.Value, Assert.Single(player.ShopData.Cards).UniqId));

        // With the sold card back in the hand, the player also gets back its summon.
        player.Hold([.. player.ShopData.Cards, sold]);
        Assert.Equal((1, 2), (player.Summons.Value, player.ShopData.Cards.Count));
    }

    [Fact]
    public void A_player_without_cards_is_dealt_none() => Assert.Null(new ShopRoll(_match.Storage, []).GetNextCardUnit());

    [Theory]
    [InlineData("10", "10")]
    [InlineData("102", "120")]
    [InlineData("3120", "0231")]
    [InlineData("01234", "13420")]
    public void The_strongest_card_of_a_deck_is_in_the_middle(string levels, string sorted)
    {
        // The entries differ only in their level, so the level alone decides. For "01234", 4 goes
        // to the middle, 3 to its left, 2 to its right, 1 to the far left and 0 to the far right.
        var card = _match.Storage.Cards.Values.First();
        var deck = levels.Select(level => new CardInfo(card, card.Id, level - '0')).ToList();
        PlayerFactory.SortDeck(deck);
        Assert.Equal(sorted, string.Concat(deck.Select(entry => entry.LevelIndex)));
    }
}
