using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server;

public sealed class OpenFightTests : IDisposable
{
    private readonly TestPlayer _player = new(SmallContent.Create());
    private int _length;

    public OpenFightTests()
    {
        _player.State["rating"] = 500;
        _player.State["winStreak"] = 3;
        _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", 500), ("botId", 0), ("deckIndex", 1));
    }

    private Amf State => _player.State;

    public void Dispose() => _player.Dispose();

    [Fact]
    public void A_player_who_restarts_the_game_during_a_fight_loses_it_once()
    {
        _player.LogIn();
        var rating = State.GetInt("rating");
        Assert.True(rating < 500);
        Assert.Equal((1, 0, 1), Counters());
        Assert.Equal(rating, _player.Link.Messages[0]["ev"][0]["data"].GetInt("rating"));
        _player.LogIn();
        Assert.Equal((rating, 1), (State.GetInt("rating"), State.GetInt("fightsCount")));
    }

    /// <summary>
    /// A player leaves during a fight and stays away, so the server removes them from its memory. The fight must still
    /// count as lost.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_long_absence_does_not_save_a_player_from_losing_the_fight_they_left(bool comesBack)
    {
        _player.StayAway();
        if (comesBack)
        {
            _player.LogIn(("reconnectUniqid", "5;9"));
        }

        _player.LogIn();
        Assert.True(State.GetInt("rating") < 500);
    }

    [Fact]
    public void A_player_who_begins_another_fight_loses_the_one_they_left()
    {
        _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", 500));
        Assert.True(State.GetInt("rating") < 500);
        Assert.Equal((1, 0, 1), Counters());
        Finish(won: true);
        _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", 500));
        Assert.Equal((2, 1, 0), Counters());
    }

    [Theory]
    [InlineData("reconnectUniqid", "5;9")]
    [InlineData("disableLoginFines", true)]
    public void A_fight_that_continues_or_whose_result_is_on_its_way_is_not_lost(string field, object value)
    {
        _player.LogIn((field, Amf.Parse(value)));
        Assert.Equal((500, 0), (State.GetInt("rating"), State.GetInt("fightsCount")));
        Finish(won: true);
        _player.LogIn();
        Assert.True(State.GetInt("rating") > 500);
        Assert.Equal((1, 4, 0), Counters());
    }

    [Fact]
    public void A_late_result_replaces_the_defeat()
    {
        _player.LogIn();
        var result = Finish(won: true);
        Assert.Equal(500 + result.GetInt("ratingDiff"), State.GetInt("rating"));
        Assert.True(result.GetInt("ratingDiff") > 0);
        Assert.Equal((1, 4, 0), Counters());
    }

    /// <summary>
    /// The battle ended just when the player had been away for too long. The game then sends two results, and the first
    /// one counts.
    /// </summary>
    [Fact]
    public void The_first_result_of_a_fight_stays_whatever_the_game_sends_afterwards()
    {
        var first = Finish(won: false);
        var (rating, gold) = (State.GetInt("rating"), State["money"].GetInt("2"));
        Assert.Equal(first.Dump(), Finish(won: true).Dump());
        Assert.Equal((rating, gold, 1), (State.GetInt("rating"), State["money"].GetInt("2"), State.GetInt("fightsCount")));

        _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", 500));
        Finish(won: true);
        Assert.Equal(2, State.GetInt("fightsCount"));
    }

    /// <summary>
    /// The result of the first battle arrives only after the second one has started. It must not end the second battle.
    /// </summary>
    [Fact]
    public void A_result_that_arrives_during_the_next_fight_belongs_to_the_previous_one()
    {
        _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", 700));
        Finish(won: false);
        var second = Finish(won: true, opponentRating: 700);
        Assert.True(second.GetInt("ratingDiff") > 0);
        Assert.Equal((2, 1, 0), Counters());
        Assert.Equal(second.Dump(), Finish(won: false, opponentRating: 700).Dump());
        Assert.Equal((2, 1, 0), Counters());
        _player.LogIn();
        Assert.Equal((2, 1, 0), Counters());
    }

    /// <summary>
    /// The player won the first duel without a connection, and played on at another device before the result arrived.
    /// </summary>
    [Fact]
    public void A_late_result_replaces_the_defeat_even_after_several_other_fights()
    {
        _player.LogIn();
        foreach (var rating in new[] { 600, 700, 800 })
        {
            _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", rating));
            Finish(won: false, rating);
        }

        Finish(won: true);
        Assert.Equal((4, 1), (State.GetInt("fightsCount"), State.GetInt("winCount")));

        // The result of an abandoned duel never arrives. The results of later duels must still replace their defeats.
        foreach (var rating in new[] { 900, 1000, 1100, 1200 })
        {
            _player.Ask("fightStarted", ("type", "duel"), ("opponentRating", rating));
            if (rating is 1000 or 1200)
            {
                Finish(won: false, rating);
            }
        }

        Finish(won: true, 1100);
        Assert.Equal((8, 2), (State.GetInt("fightsCount"), State.GetInt("winCount")));
    }

    [Fact]
    public void A_game_restarted_during_a_duel_learns_once_what_the_defeat_has_cost()
    {
        _player.LogIn();
        var told = _player.Link.Messages[0]["ev"].ToList().Find(static e => e.GetString("ec") == "duelLost");
        Assert.Equal(500 - State.GetInt("rating"), told!["data"].GetInt("rating"));
        _player.LogIn();
        Assert.DoesNotContain(_player.Link.Messages[0]["ev"].ToList(), static e => e.GetString("ec") == "duelLost");
    }

    [Fact]
    public void A_player_who_leaves_a_duel_gets_neither_gold_nor_a_chest_for_a_video()
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        player.Storage.UseVideos();
        player.Storage.VideoSettings.HelpChestSteps = [1, 3];
        var gold = player.State["money"].GetInt("2");
        Fight(isLeft: true);
        Assert.Equal((gold, 1), (player.State["money"].GetInt("2"), player.State.GetInt("fightsCount")));
        Assert.Equal(0, player.State.GetInt("pvpChestHelpCounter"));
        Assert.Equal("NO_REWARD", AskForChest().GetString("err"));
        Fight(isLeft: false);
        Assert.True(player.State["money"].GetInt("2") > gold);
        Assert.False(AskForChest().ContainsKey("err"));

        // The chest is offered after the first and the third lost duel. Then the server counts from 0 again.
        Assert.Equal([2, 3, 0, 1], Enumerable.Range(0, 4).Select(_ =>
        {
            Fight(isLeft: false);
            return player.State.GetInt("pvpChestHelpCounter");
        }));

        void Fight(bool isLeft)
        {
            player.Ask("fightStarted", ("type", "duel"), ("botId", 1));
            player.Ask(
                "fightFinish", ("type", "duel"), ("botId", 1), ("battleResult", 2), ("isEscaper", isLeft ? 1 : 0), ("battleTotalDuration", ++_length));
        }

        Amf AskForChest() => player.Ask("videoViewed", ("source", "PVPChestHelp"), ("status", 3));
    }

    /// <summary>The tutorial fight is the first fight of a new player, in which a hand shows what to do.</summary>
    [Fact]
    public void Leaving_the_tutorial_fight_costs_nothing_and_all_easy_duels_follow_after_it()
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        var easy = player.Storage.GameSettings;
        player.Storage.BattlePassSettings.MinTutorialPhaseIndex = 2;
        player.Storage.SortedLeagues[0].Bots.RemoveAll(entry => entry.Bot == easy.FirstDuelsBot);
        player.State["tutorialPhaseIndex"] = 0;
        (player.State["rating"], player.State["winStreak"]) = (30, 2);
        Fight(isLeft: true, result: 2);
        player.Ask("fightStarted", ("type", "duel"), ("botId", 1));
        player.LogIn();
        Assert.Equal((30, 0, 2, 0), Booked());
        Fight(isLeft: false, result: 1);
        Assert.Equal((1, 3, 0), (player.State.GetInt("fightsCount"), player.State.GetInt("winStreak"), player.State.GetInt("defeatStreak")));
        player.State["tutorialPhaseIndex"] = 2;
        for (var own = 0; own < easy.FirstDuels; own++)
        {
            Assert.Equal(easy.FirstDuelsBot!.Id, FindOpponent());
            Fight(isLeft: own == 0, result: 2);
        }

        Assert.NotEqual(easy.FirstDuelsBot!.Id, FindOpponent());

        (int, int, int, int) Booked() =>
            (player.State.GetInt("rating"), player.State.GetInt("fightsCount"), player.State.GetInt("winStreak"), player.State.GetInt("defeatStreak"));

        void Fight(bool isLeft, int result)
        {
            player.Ask("fightStarted", ("type", "duel"), ("botId", 1));
            player.Ask(
                "fightFinish", ("type", "duel"), ("botId", 1), ("battleResult", result), ("isEscaper", isLeft ? 1 : 0), ("battleTotalDuration", ++_length));
        }

        int FindOpponent()
        {
            player.Ask("matchingStart", ("pings", Amf.NewArray()));
            return player.Link.Messages.SelectMany(static message => message["ev"].ToList())
                .Last(static told => told.GetString("ec") == "matchingSuccess")["data"]["players"]["1"].GetInt("botId");
        }
    }

    /// <summary>
    /// Leaving a fight costs nothing in the tutorial. Here the game falsely claims that its player is still in the
    /// tutorial.
    /// </summary>
    [Theory]
    [InlineData(2, 0)]
    [InlineData(0, 2)]
    public void A_player_cannot_avoid_a_defeat_by_claiming_to_be_in_the_tutorial(int phase, int lessons)
    {
        using var player = new TestPlayer(ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content")));
        player.Storage.BattlePassSettings.MinTutorialPhaseIndex = 2;
        player.State["tutorialPhaseIndex"] = phase;
        for (var lesson = 0; lesson < lessons; lesson++)
        {
            player.Ask("fightStarted", ("type", "duel"), ("botId", 1));
            player.Ask("fightFinish", ("type", "duel"), ("botId", 1), ("battleResult", 1), ("battleTotalDuration", ++_length));
        }

        Assert.False(player.Ask("setTutorialPhase", ("tutorialPhaseIndex", 0)).ContainsKey("err"));
        Assert.Equal(phase, player.State.GetInt("tutorialPhaseIndex"));
        player.State["rating"] = 50;
        player.Ask("fightStarted", ("type", "duel"), ("botId", 1));
        player.LogIn();
        Assert.Equal((lessons + 1, 1), (player.State.GetInt("fightsCount"), player.State.GetInt("defeatStreak")));
        Assert.True(player.State.GetInt("rating") < 50);
    }

    /// <summary>
    /// When the server ends, its rooms end too, so players can't be blamed for leaving the battles in them. But a duel
    /// against a bot could have continued.
    /// </summary>
    /// <param name="bot">Id of the bot in a duel against a bot; otherwise 0.</param>
    /// <param name="isLate">
    /// Whether the game's message about the start of the fight reaches only the restarted server.
    /// </param>
    /// <param name="lost">Expected number of fights that count as lost.</param>
    [Theory]
    [InlineData("duel", 0, false, 0)]
    [InlineData("duel", 5, false, 1)]
    [InlineData("coop", 0, false, 0)]
    [InlineData("duel", 0, true, 0)]
    [InlineData("duel", 5, true, 1)]
    [InlineData("coop", 0, true, 0)]
    public void After_a_server_restart_only_fights_against_bots_count_as_lost(string type, int bot, bool isLate, int lost)
    {
        using var player = new TestPlayer(SmallContent.Create(), file: Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db"));
        var heard = player.Link.Messages.Max(static message => message.GetDouble("state"));
        player.Clock.Now += TimeSpan.FromSeconds(1);
        if (isLate)
        {
            player.RestartServer();
        }

        player.State["rating"] = 500;
        player.Ask("fightStarted", ("type", type), ("opponentRating", 500), ("botId", bot), ("state", heard));
        if (!isLate)
        {
            player.RestartServer();
        }

        player.LogIn();
        Assert.Equal((lost, lost == 0), (player.State.GetInt("fightsCount"), player.State.GetInt("rating") == 500));
        player.Ask("fightStarted", ("type", type), ("opponentRating", 700), ("botId", bot));
        Assert.Equal(lost, player.State.GetInt("fightsCount"));

        // The result of the first fight arrives late. If the fight was counted as lost, the result replaces that
        // defeat.
        player.Ask("fightFinish", ("type", type), ("opponentRating", 500), ("botId", bot), ("battleResult", 1));
        Assert.Equal((1, 1), (player.State.GetInt("fightsCount"), player.State.GetInt("winCount")));
    }

    private (int Fights, int Won, int Lost) Counters() =>
        (State.GetInt("fightsCount"), State.GetInt("winStreak"), State.GetInt("defeatStreak"));

    private Amf Finish(bool won, int opponentRating = 500) => _player.Ask(
        "fightFinish", ("type", "duel"), ("battleResult", won ? 1 : 2), ("opponentRating", opponentRating),
        ("battleTotalDuration", ++_length))["ev"][0]["data"];
}
