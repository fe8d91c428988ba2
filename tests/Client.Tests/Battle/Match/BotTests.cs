/*
 * Checks how bots are rated, chosen as co-op partners and made to place their cards. Some tests
 * ask BotPlacement, BotRooms or the fixture's teams directly. The others enter a battle, subscribe
 * to SquadUpdate, start a turn with RoundStarted or PerformBotLogic, and step the match for 420
 * frames, because the squad is announced by an event while frames pass. The subscription must
 * therefore come before the turn. xUnit creates a new instance for each test, so each has a
 * fixture of its own.
 */
using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Launch;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class BotTests : IDisposable
{
    private readonly MatchFixture _match = new();

    public void Dispose() => _match.Dispose();

    /// <summary>
    /// A league's rating is the highest rating of its players. The bots of the first league therefore have ratings from
    /// 0 to that value.
    /// </summary>
    [Fact]
    public void A_bot_shows_a_rating_of_its_league()
    {
        var lowest = 0;
        var seen = new HashSet<int>();
        foreach (var league in _match.Storage.SortedLeagues)
        {
            // Add returns false for a bot that an earlier league has already listed, so a bot in
            // several leagues is checked only against the first of them.
            foreach (var bot in league.Bots.Select(static entry => entry.Bot!.Id).Where(seen.Add))
            {
                Assert.All(Enumerable.Range(0, 20), _ => Assert.InRange(_match.Teams.CreateBotRating(new() { BotId = bot }), lowest, league.Rating));
            }

            // Ranges don't overlap: if the first two leagues had the ratings 100 and 200, their
            // bots would need 0 to 100 and 101 to 200.
            lowest = league.Rating + 1;
        }
    }

    /// <summary>
    /// A co-op partner may be a bot from a nearby league. Every such league must have a bot of the level that the
    /// player's opponents have.
    /// </summary>
    [Fact]
    public void A_co_op_partner_is_as_strong_as_the_players_opponents_in_every_league()
    {
        var (rooms, user) = (new BotRooms(_match.Storage, _match.User), _match.User);
        user.BotId.Value = _match.Storage.Bots.Values.First(static bot => bot.TypeAsAdventure != null).Id;
        var leagues = _match.Storage.SortedLeagues;
        foreach (var (index, league) in leagues.Index())
        {
            user.RatingMax.Value = league.Rating;
            var limits = league.SearchExtendLimits;
            // With index 3, Down 1 and Up 2, these are the leagues 2 to 5. Limits that reach past
            // either end of the list just match fewer leagues.
            var near = leagues.Where((_, other) => other >= index - limits.Down && other <= index + limits.Up).ToList();
            foreach (var level in league.GetBotLevels())
            {
                user.BotLevel.Value = level.Id;
                var lacking = near.Find(other => !other.GetBotLevels().Contains(level));
                // The message is built even if the check passes, so it must cope with lacking
                // being null.
                Assert.True(lacking == null, $"""
                    Co-op partners of players in "{league.Title}" also come from "{lacking?.Title}", which has no bots of the level "{level.Title}".
                    In leagues.jsonc, add such a bot there, or change the searchExtendLimits of "{league.Title}".
                    """);
                Assert.All(Enumerable.Range(0, 30), _ =>
                {
                    // If partners come only from the player's own league, the same bot plays for all.
                    var partner = rooms.GetCoopRoomBotsData(0)[0].BotId;
                    Assert.True(near.Count == 1
                        ? partner == user.BotId.Value
                        : near.Exists(other => other.Bots.Exists(entry => entry.BotLevel == level && entry.Bot?.Id == partner)));
                });
            }
        }
    }

    [Fact]
    public void A_bot_places_as_many_cards_as_it_may_and_sends_its_squad_only_once()
    {
        var squads = new List<SquadUpdateData>();
        var ready = new List<int>();
        using var updates = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, squads.Add);
        using var readiness = Streams.Subscribe<int>(NetGlobalEvent.FightReady, ready.Add);
        _match.EnterBattle();
        var bot = _match.Opponent;
        Assert.True(bot.IsBot);
        for (var round = 0; round < 2; round++)
        {
            bot.Summons.Value = 2;
            bot.FillBattleShop(null);
            // One card more than the shop gave, so that the hand is larger than the number of
            // summons. The single card left at the end of the round shows that the bot stopped at
            // its limit.
            bot.Hold([.. bot.ShopData.Cards, new ShopCard { UniqId = 699, CardId = bot.Deck[0].CardId }]);
            // Set again, so that the turn starts with two summons whatever filling the shop did to
            // the number.
            bot.Summons.Value = 2;
            _match.Teams.Self.FillBattleShop(null);
            // The round starts for both sides, yet the bot may answer only once. A second answer
            // would add entries to the lists that are compared below.
            Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_match.Teams.Self, round));
            Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(bot, round));
            _match.Step(60 * 7);
            Assert.Single(bot.ShopData.Cards);
        }

        // Each update holds the whole squad, not only the new units: two after the first round,
        // four after the second.
        Assert.Equal([2, 4], squads.Select(squad => squad.Squad.Count));
        Assert.Equal([bot.PlayerId, bot.PlayerId], ready);
        // Units of the earlier round come first and can't be moved any more; the two new ones
        // follow.
        Assert.Equal([true, true, false, false], squads[1].Squad.Select(unit => unit.IsStationary));
        Assert.Equal(4, squads[1].Squad.DistinctBy(unit => unit.Coords).Count());
    }

    /// <summary>The card's unit doesn't walk or attack while no other unit of its side is in the same column.</summary>
    [Fact]
    public void A_bot_places_a_card_that_needs_company_last_and_in_the_column_of_another_unit()
    {
        var squad = new List<SquadUnitInfo>();
        using var updates = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, data => squad = [.. data.Squad]);
        _match.EnterBattle();
        var needy = FindNeedyCard().Id;
        var other = _match.Opponent.Deck.First(card => card.CardId != needy).CardId;
        // The needy card is held first, so the expected order can't simply come from the order of
        // the hand.
        _match.Opponent.Hold([new ShopCard { UniqId = 691, CardId = needy }, new ShopCard { UniqId = 692, CardId = other }]);
        _match.Opponent.Summons.Value = 2;
        _match.Opponent.PerformBotLogic();
        _match.Step(60 * 7);

        Assert.Equal([other, needy], squad.Select(static unit => unit.CardUnitId));
        Assert.Equal(squad[0].Coords.Col, squad[1].Coords.Col);
    }

    [Fact]
    public void A_card_that_needs_company_is_placed_alone_only_if_no_column_with_a_unit_has_room()
    {
        var field = new FieldGeometry(8, 5);
        var placement = new BotPlacement(_match.Bot, _match.Storage.BotSettings, field);
        // The only unit stands in row 1 of column 2, which makes that column the one with company.
        var slots = new SquadField(field, MatchFixture.Fights, [new PlacedUnit(1, _match.Storage.Cards.Values.First().Id, new Coords(1, 2))]);

        for (var i = 0; i < 50; i++)
        {
            Assert.Equal(2, Place(static _ => false).Col);
            // Rows 2 and 3 are busy and the unit itself takes row 1, although isBusy doesn't
            // report it. That leaves row 0.
            Assert.Equal(new Coords(0, 2), Place(static cell => cell.Col == 2 && cell.Row > 1));
            Assert.NotEqual(2, Place(static cell => cell.Col == 2).Col);
        }

        Coords Place(Func<Coords, bool> isBusy) => placement.CalcCoords(FindNeedyCard(), slots, isBusy, new Dictionary<int, int> { [4] = 100 });
    }

    [Fact]
    public void A_scripted_card_is_placed_on_its_own_cell_or_on_another_one_if_that_is_taken()
    {
        var squad = new List<SquadUnitInfo>();
        using var updates = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, data => squad = [.. data.Squad]);
        _match.EnterBattle();
        var (bot, cell) = (_match.Opponent, new Coords(0, 1));
        // A card that needs company is avoided, because its place also depends on the other units.
        var card = bot.Deck.First(card => card.CardId != FindNeedyCard().Id).CardId;
        bot.Hold([.. Enumerable.Range(691, 3).Select(id => new ShopCard { UniqId = id, CardId = card, Coords = cell })]);
        bot.Summons.Value = 3;
        bot.PerformBotLogic();
        _match.Step(60 * 7);

        // All three cards ask for the same cell. The first gets it, and the other two must move to
        // different cells.
        Assert.Equal((3, cell), (squad.DistinctBy(static unit => unit.Coords).Count(), squad[0].Coords));
    }

    [Fact]
    public void A_bot_that_was_deactivated_places_nothing()
    {
        var squads = 0;
        using var updates = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, _ => squads++);
        _match.EnterBattle();
        // The turn begins before the bot is deactivated, so this covers a turn under way as well
        // as the round that starts afterwards.
        _match.Opponent.PerformBotLogic();
        _match.Opponent.DeactivateBot();
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_match.Teams.Self, 0));
        _match.Step(60 * 7);
        Assert.Equal(0, squads);

        _match.Opponent.ActivateBot();
        _match.Opponent.PerformBotLogic();
        _match.Step(60 * 7);
        // Exactly one update: the bot works again, and the turn that was cut off doesn't send a
        // squad of its own.
        Assert.Equal(1, squads);
    }

    /// <summary>The limit also applies if only five of the 20 cells are free at the start of the turn.</summary>
    [Fact]
    public void No_frame_of_a_bots_turn_takes_more_than_two_milliseconds()
    {
        var squad = new List<SquadUnitInfo>();
        using var updates = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, data => squad = [.. data.Squad]);
        _match.EnterBattle();
        var bot = _match.Opponent;
        var round = 0;
        // Five turns of three units give the 15 that leave five of 20 cells free. FindLongestFrame
        // advances the round, and the durations of these turns are ignored.
        while (round < 5)
        {
            FindLongestFrame();
        }

        var crowd = squad;
        Assert.Equal(15, crowd.Count);
        var longest = Steady.FindLeast(
            () =>
            {
                // Each attempt starts again from the 15 units. Otherwise every attempt would add
                // three, and the second would already need 21 cells. The bot gets a copy of the
                // list, so crowd keeps its contents for the next attempt.
                bot.DeactivateBot();
                bot.ActivateBot([.. crowd]);
                return FindLongestFrame();
            },
            enough: 2);
        Assert.InRange(longest, 0, 2);

        // Returns the duration of the slowest frame, in milliseconds.
        double FindLongestFrame()
        {
            bot.Summons.Value = 3;
            bot.FillBattleShop(null);
            Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_match.Teams.Self, round++));
            var longest = 0.0;
            for (var frame = 0; frame < 60 * 7; frame++)
            {
                var start = CpuClock.Milliseconds;
                _match.Step();
                longest = Math.Max(longest, CpuClock.Milliseconds - start);
            }

            // A bot that places nothing would be fast too, so the time counts only if all three
            // summons were used.
            Assert.Equal(0, bot.Summons.Value);
            return longest;
        }
    }

    [Fact]
    public void A_bot_finds_no_cell_for_a_card_on_a_full_half()
    {
        var field = new FieldGeometry(8, 5);
        var content = new FightContent { Cards = new Dictionary<int, CardDef>() };
        var placement = new BotPlacement(_match.Bot, _match.Storage.BotSettings, field);
        var card = _match.Storage.Cards.Values.First(candidate => candidate.Lines.Count > 0);
        var slots = new SquadField(field, content, []);

        // With every cell busy, the result must be empty rather than a cell that is taken.
        Assert.False(placement.CalcCoords(card, slots, _ => true, null).HasValue);
        // One free cell is enough, and it must be found wherever the card would rather stand.
        Assert.Equal(new Coords(1, 3), placement.CalcCoords(card, slots, cell => cell != new Coords(1, 3), null));
    }

    /// <summary>
    /// First throws if the content has no such card, so the tests that use it fail instead of
    /// passing without checking anything.
    /// </summary>
    private Cards FindNeedyCard() => _match.Storage.Cards.Values.First(static card => card.PlacementBehaviour is Cards.BehaviourReactColumnUnitsInfo);
}
