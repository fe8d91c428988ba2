/*
 * Follows one player on small content through login, upgrades, decks, search, fights, quests and
 * the refilling of tokens. Each test sends commands through Ask and compares three things: the
 * reply, the messages that the player's link has received, and the player's state on the server.
 * Many tests first write into that state to create a situation, such as too little gold. Time
 * passes only when a test moves the player's clock, so amounts that depend on time can be checked
 * to the second.
 */
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>Tests a player's usual way through the game, as the server records it.</summary>
public sealed class MainRoadTests : IDisposable
{
    private readonly TestPlayer _player = new(SmallContent.Create());

    /// <summary>
    /// This is the state that the server works with and not a copy: what a test writes here counts
    /// for the next command.
    /// </summary>
    private Amf State => _player.State;

    public void Dispose() => _player.Dispose();

    [Fact]
    public void A_new_player_has_cards_decks_and_full_tokens()
    {
        // The first message after the login carries the player's whole data.
        var snapshot = _player.Link.Messages[0]["ev"][0]["data"];
        Assert.Equal(4, snapshot["cards"].AssocSize());
        Assert.Equal([3, 3], snapshot["decks"].ToList().Select(deck => deck.AssocSize()));
        Assert.Equal(20, snapshot["money"].GetInt("3"));
        Assert.Equal(SmallContent.Bot, snapshot.GetInt("botId"));
    }

    [Fact]
    public void A_bot_that_the_content_no_longer_has_is_replaced()
    {
        State["botId"] = 999;
        _player.LogIn();
        Assert.Equal(SmallContent.Bot, _player.Link.Messages[0]["ev"][0]["data"].GetInt("botId"));
    }

    [Fact]
    public void A_card_is_upgraded_for_its_price()
    {
        // One card is too few, although the 500 gold would be enough. After the refusal, the
        // server sends the unchanged gold.
        State["cards"]["1"]["count"] = 1;
        Assert.Equal("CANT_UPGRADE", Ask("cardUpgrade", ("cardId", 1)).GetString("err"));
        Assert.Equal(500, _player.Link.Messages[^1]["ev"][0]["data"]["money"].GetInt("2"));

        (State["cards"]["1"]["count"], State["money"]["2"]) = (3, 99);
        Assert.Equal("CANT_BUY", Ask("cardUpgrade", ("cardId", 1)).GetString("err"));
        State["money"]["2"] = 100;
        Assert.False(Ask("cardUpgrade", ("cardId", 1)).ContainsKey("err"));
        Assert.Equal((1, 1), (State["cards"]["1"].GetInt("count"), State["cards"]["1"].GetInt("level")));
        Assert.Equal(0, State["money"].GetInt("2"));
        Assert.Equal((2, 2), (State.GetInt("castleLevel"), State.GetInt("castleExp")));
        Assert.Equal("NO_CARD", Ask("cardUpgrade", ("cardId", 9)).GetString("err"));
    }

    /// <summary>
    /// The game has made these changes before the server knew them. If the server sent them back, they could undo what
    /// the game has done since.
    /// </summary>
    [Fact]
    public void The_game_does_not_receive_the_changes_that_it_has_made_itself()
    {
        State["cards"]["1"]["count"] = 3;
        Ask("cardUpgrade", ("cardId", 1));
        // The game has already subtracted the cards and the gold itself, so only the castle's
        // values are news to it.
        Assert.Equal(["castleExp", "castleLevel"], Heard());
        Ask("setUserDeck", ("deckIndex", 2), ("deck", Amf.Parse(new[] { 4, 1, 2 })));
        // The last message still belongs to the command itself, so no message with changes has
        // followed it.
        Assert.Equal("setUserDeck", _player.Link.Messages[^1].GetString("sq").Split(';')[0]);
        // The player doesn't own card 9, so the server refuses a change that the game has already
        // made. To bring the game back in line, it sends all parts of the state except the deck
        // index.
        Ask("setUserDeck", ("deckIndex", 2), ("deck", Amf.Parse(new[] { 9 })));
        Assert.Equal(State.Content.Keys.Where(part => part != "deckIndex").Order(), Heard());

        IEnumerable<string> Heard() => _player.Link.Messages[^1]["ev"][0]["data"].Content.Keys.Order();
    }

    /// <summary>
    /// Names are cut to 20 characters. Outer spaces, emoji, combining accents and angle brackets
    /// are dropped, while Cyrillic letters and underscores stay. If nothing usable is left, the
    /// name becomes "Player" with the player's number.
    /// </summary>
    [Theory]
    [InlineData("___", "___")]
    [InlineData("Anna-Maria von der langen Heide", "Anna-Maria von der l")]
    [InlineData("  Ann🐱a\u0301\u0301\u0301 ", "Anna")]
    [InlineData("李明", "Player 1000")]
    [InlineData("Ж", "Ж")]
    [InlineData("<b>x", "bx")]
    [InlineData("...", "Player 1000")]
    public void A_players_name_is_shortened_and_cleaned_as_in_the_game(string name, string kept)
    {
        Ask("setUserSettings", ("name", name));
        Assert.Equal(kept, State.GetString("name"));
    }

    [Fact]
    public void A_deck_can_only_hold_different_cards_that_the_player_owns()
    {
        Assert.False(Ask("setUserDeck", ("deckIndex", 2), ("deck", Amf.Parse(new[] { 4, 1, 2 }))).ContainsKey("err"));
        Assert.Equal([4, 1, 2], State["decks"]["2"].ToList().Select(card => card.IntValue()));
        // The cases are a card twice, a card that the player doesn't own, and four cards, although
        // the player owns all four.
        foreach (var wrong in (int[][])[[1, 1], [9], [1, 2, 3, 4]])
        {
            Assert.Equal("WRONG_DECK", Ask("setUserDeck", ("deckIndex", 1), ("deck", Amf.Parse(wrong))).GetString("err"));
        }
    }

    [Fact]
    public void An_opponent_is_sent_after_the_reply_to_the_search()
    {
        // The reply must not contain the match, because the opponent has to arrive in a message of
        // its own after it.
        Assert.False(Ask("matchingStart", ("pings", Amf.NewArray())).ContainsKey("ev"));
        var match = _player.Link.Messages[^1]["ev"][0];
        Assert.Equal("matchingSuccess", match.GetString("ec"));
        Assert.Equal(SmallContent.Bot, match["data"]["players"]["1"].GetInt("botId"));
        Assert.Equal(2, match["data"]["players"].AssocSize());
    }

    [Fact]
    public void A_victory_is_booked_once()
    {
        var reply = Ask("fightFinish", Fight(1, 30));
        var events = reply["ev"].ToList();
        Assert.Equal(["fightResult", "userInfo"], events.Select(e => e.GetString("ec")));
        Assert.Equal((15, 8), (events[0]["data"].GetInt("ratingDiff"), events[0]["data"].GetInt("battleScoreDiff")));
        // Starting from 500 gold and 20 tokens, the victory pays 25 gold and turns 8 tokens into 8
        // points of score.
        Assert.Equal((525, 12, 8, 1), Booked());
        Assert.Equal(2, State["money"].GetInt("4"));

        // After a restart, the game sends the same result again. It must count only once, even if its numbers have
        // another type.
        var again = Ask("fightFinish", Fight(1.0, 30.0));
        Assert.Equal(events[0].Dump(), again["ev"][0].Dump());
        Assert.Equal((525, 12, 8, 1), Booked());

        // Only the duration differs from the first fight, and that is enough to make it a new one.
        // The 4 tokens left are 12 - 8.
        Ask("fightFinish", Fight(1, 31));
        Assert.Equal((550, 4, 16, 2), Booked());
        Assert.Equal(3, State["money"].GetInt("4"));

        // A draw gives as much gold as a victory, but nothing else.
        Ask("fightFinish", Fight(0, 32));
        Assert.Equal((575, 4, 16, 2), Booked());

        (int Gold, int Tokens, int Score, int Wins) Booked() => (
            State["money"].GetInt("2"), State["money"].GetInt("3"),
            State["skills"].GetInt("BATLLE_PASS_SCORES"), State.GetInt("winCount"));
    }

    [Fact]
    public void A_victory_that_reaches_a_new_league_pays_the_gold_of_that_league()
    {
        // Just below the limit of a league, so that one victory crosses it. It then pays 570 - 500
        // = 70 gold instead of the 25 that a new player gets.
        State["rating"] = State["ratingMax"] = 995;
        Ask("fightFinish", Fight(1, 30));
        Assert.Equal(570, State["money"].GetInt("2"));
    }

    [Fact]
    public void Quests_advance_by_fights_and_pay_once()
    {
        // The content has four quests. No player can do the third one, and every player has already done the fourth.
        Assert.Equal(["1", "2"], State["quests"].Content.Keys.Order());
        Assert.Equal("NO_REWARD", Ask("finishQuest", ("questId", 1)).GetString("err"));
        // The three rounds won finish the first quest, whose status 2 means that its reward can be
        // taken. The second quest stays at status 1 with 3 of 5.
        var told = Ask("fightFinish", [.. Fight(1, 30), ("winRoundCount", 3)])["ev"][1]["data"]["quests"];
        Assert.Equal((2, 1), (told["1"].GetInt("status"), told["2"].GetInt("status")));
        Assert.Equal((3, 5), (told["2"].GetInt("value"), told["2"].GetInt("goal")));

        // Adds up all cards, because the test doesn't fix which cards the reward contains.
        var cards = Cards();
        Assert.Equal("card", Ask("finishQuest", ("questId", 1))["data"]["bonusLog"]["0"].GetString("choice"));
        Assert.Equal(cards + 3, Cards());
        Assert.Equal("NO_REWARD", Ask("finishQuest", ("questId", 1)).GetString("err"));

        // A day later, both quests run again from status 1, and the time of the reset is the
        // present moment.
        _player.Clock.Now += TimeSpan.FromDays(1);
        told = Ask("checkQuests")["ev"][0]["data"];
        Assert.Equal([1, 1], told["quests"].ToList().Select(quest => quest.GetInt("status")));
        Assert.Equal(_player.Clock.Now.ToUnixTimeSeconds(), told["questTypeResetTime"].GetLong("1"));

        int Cards() => State["cards"].ToList().Sum(card => card.GetInt("count"));
    }

    [Fact]
    public void Tokens_are_refilled_over_time()
    {
        // Full tokens don't grow, so the time before the fight doesn't count.
        _player.Clock.Now += TimeSpan.FromSeconds(500);
        // The fight uses 8 of 20 tokens, which leaves 12. Every 600 seconds bring 5 more: after
        // 650 seconds there are 17, and 50 seconds are carried over. Another 540 make 590, which
        // is not enough, and the last 10 complete the step. 17 + 5 would be 22, but 20 is the
        // limit. If the 500 seconds before the fight counted, the tokens would be full too early.
        Ask("fightFinish", Fight(1, 30));
        _player.Clock.Now += TimeSpan.FromSeconds(650);
        Ask("fp");
        Assert.Equal(17, State["money"].GetInt("3"));
        _player.Clock.Now += TimeSpan.FromSeconds(540);
        Ask("fp");
        Assert.Equal(17, State["money"].GetInt("3"));
        _player.Clock.Now += TimeSpan.FromSeconds(10);
        Ask("fp");
        Assert.Equal(20, State["money"].GetInt("3"));
    }

    [Fact]
    public void Tokens_are_refilled_even_after_the_devices_clock_was_far_ahead()
    {
        _player.State["money"]["3"] = 0;
        _player.State["regeneration"]["money"]["3"] = (double)_player.Clock.Now.AddYears(1).ToUnixTimeSeconds();
        // This request has to bring the time stamp back from next year to the present. Only then
        // can the following 600 seconds earn 5 tokens.
        _player.Ask("fp");
        _player.Clock.Now += TimeSpan.FromSeconds(600);
        _player.Ask("fp");
        Assert.Equal(5, _player.State["money"].GetInt("3"));
    }

    /// <summary>
    /// Builds the report of a duel against the bot with a single round, whose winner matches the
    /// result. The parameters are Amf values so that a test can choose between integers and
    /// fractional numbers. The duration is what tells two otherwise equal fights apart.
    /// </summary>
    private static (string, Amf)[] Fight(Amf result, Amf duration) =>
    [
        ("type", "duel"), ("battleResult", result), ("botId", SmallContent.Bot), ("battleTotalDuration", duration),
        ("roundInfo", Amf.Parse(new[] { new Amf { ["winner"] = result } })),
    ];

    private Amf Ask(string name, params (string Key, Amf Value)[] fields) => _player.Ask(name, fields);
}
