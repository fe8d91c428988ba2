using System.Text;
using Kesh.Core.Amf3;
using Kesh.Net.Login;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Testing;

namespace Kesh.Server;

/// <summary>
/// Tests how the server handles commands and sends messages. There are no sockets, but every message is encoded and
/// decoded as for a real connection.
/// </summary>
public sealed class GameServerTests : IDisposable
{
    private readonly string _file = Path.Combine(Path.GetTempPath(), $"kesh-{Guid.NewGuid():N}.db");
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });
    private readonly CommandTable _commands = new();
    private readonly SteppedClock _clock = new();
    private AccountStore _accounts;
    private GameServer _server;
    private string _key = "";

    /// <summary>Id of the game's run, which changes when the game is started again, but not when it reloads.</summary>
    private string _run = "first";

    public GameServerTests()
    {
        _commands.Add("count", Count);
        _commands.AddKept("keep", Count);
        _commands.Add("refuse", call =>
        {
            call.State["count"] = 100;
            throw new Refusal("NO");
        });
        _commands.Add("fail", call =>
        {
            call.State["count"] = 100;
            throw new InvalidOperationException();
        });
        (_accounts, _server) = Start();
    }

    public void Dispose()
    {
        _accounts.Dispose();
        File.Delete(_file);
        _quiet.Dispose();
    }

    [Fact]
    public void A_repeated_command_is_carried_out_once()
    {
        var link = LogIn();
        var first = link.Ask("count", 1);
        Assert.Equal(first["data"].GetInt("count"), link.Ask("count", 1)["data"].GetInt("count"));
        link.Ask("count", 2);
        link.Ask("fp", 3);
        Assert.Equal(1, link.Ask("count", 1)["data"].GetInt("count"));
        Assert.Equal(2, Told(link));
        Assert.Equal(2, Count());

        // The game sends the same command again, over a new connection, after a reload and after a restart of the
        // server. It must count only once.
        LogIn("5;4").Ask("count", 2);
        LogIn().Ask("count", 2);
        _accounts.Dispose();
        (_accounts, _server) = Start();
        link = LogIn("5;5");
        Assert.Equal(2, link.Ask("count", 2)["data"].GetInt("count"));
        Assert.Equal(2, Told(link));
        Assert.Equal(2, Count());

        // The game was started again and numbers its commands from 1. They are new commands, although the numbers are
        // old.
        _run = "second";
        link = LogIn();
        link.Ask("count", 1);
        link.Ask("count", 2);
        Assert.Equal(4, Count());

        // The game was started again, but its first connection was lost before it could send a command. Its commands
        // are new too.
        _run = "third";
        LogIn();
        LogIn("5;1").Ask("count", 2);
        Assert.Equal(5, Count());
    }

    /// <summary>The server was updated before the game had received the reply.</summary>
    [Fact]
    public void A_result_of_a_battle_that_an_earlier_version_has_handled_is_recognised()
    {
        LogIn();
        _accounts.Dispose();
        using (var data = new Database(_file))
        {
            data.Run(
                "INSERT INTO answers (uid, sq, content, reply, state_within) VALUES (1000, 'keep;8', ?1, ?2, 0)",
                "D197162FFA7690BAF2EFDDF47DDAAB1A433F87E1F2768653408A632092A43B10",
                new Amf { ["data"] = new Amf { ["count"] = 80 } }.Encode());
        }

        (_accounts, _server) = Start();
        Assert.Equal(80, LogIn("5;9").Ask("keep", 1, message => message["result"] = 1)["data"].GetInt("count"));
        Assert.Equal(0, Count());
    }

    [Fact]
    public void Keys_of_earlier_logins_stay_valid_until_there_are_too_many_or_the_player_is_deleted()
    {
        var keys = new LoginKeys();
        var issued = Enumerable.Range(0, 51).Select(_ => keys.Issue(1000, "device")).ToList();
        var other = keys.Issue(1001, "other");
        Assert.False(keys.IsKnown(issued[0]));
        Assert.All(issued[1..], key => Assert.True(keys.IsKnown(key)));
        keys.Forget(1000);
        Assert.All(issued, key => Assert.False(keys.IsKnown(key)));
        Assert.True(keys.IsKnown(other));
    }

    [Fact]
    public void Only_the_key_of_the_players_last_login_lets_a_game_in()
    {
        LogIn();
        var first = _key;
        var stranger = _server.Login("stranger").Key;
        _accounts.FindOrCreate("phone", static _ => Amf.NewArray());
        _accounts.Ways.Lead("phone", 1000);
        var phone = _server.Login("phone").Key;
        Assert.All(["guessed", "", stranger, first], wrong => Assert.False(LogInWith(wrong)));
        Assert.True(LogInWith(phone));

        // The player shuts out the phone, and the server forgets all keys when it restarts.
        _server.SignOut(1000, ["phone"]);
        Assert.False(LogInWith(phone));
        var last = _server.Login("device").Key;
        _accounts.Dispose();
        Assert.DoesNotContain(last, File.ReadAllText(_file, Encoding.Latin1), StringComparison.OrdinalIgnoreCase);
        (_accounts, _server) = Start();
        Assert.False(LogInWith(last));

        bool LogInWith(string key)
        {
            var link = new TestLink(_server);
            link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = "1000", ["key"] = key, ["reconnectUniqid"] = "5;2" });
            return link.Messages[0].GetBool("rs");
        }
    }

    [Fact]
    public void A_cached_command_is_carried_out_once_whatever_its_number()
    {
        for (var restart = 0; restart < 3; restart++)
        {
            var link = LogIn();
            for (var result = 1; result <= 30; result++)
            {
                Assert.Equal(result, link.Ask("keep", result, message => message["result"] = result)["data"].GetInt("count"));
                Assert.Equal($"keep;{result}", link.Messages[^2].GetString("sq"));
                Assert.Equal(restart == 0 ? result : 30, Told(link));
            }

            _accounts.Dispose();
            (_accounts, _server) = Start();
        }

        Assert.Equal(30, Count());
    }

    [Fact]
    public void Events_are_sent_again_after_a_lost_connection()
    {
        _commands.Add("search", call => call.PushAfterwards("found", Amf.NewArray()));
        var link = LogIn();
        link.Ask("search", 1);
        var found = link.Messages[^1];
        _server.Leave(link);
        _server.Push(1000, "later", Amf.NewArray());

        var second = (long)found.GetDouble("tms");
        _clock.Now += TimeSpan.FromHours(1);
        link = LogIn($"{second};2", mayFollow: true);
        Assert.Equal(["found", "later"], link.Messages[1..].Select(Event));
        Assert.Equal(found.GetString("id"), link.Messages[1].GetString("id"));

        // Games set their clock by each message. An event that is sent again must therefore contain the current time,
        // not that of the first attempt.
        Assert.Equal(link.Messages[0].GetDouble("tms"), link.Messages[1].GetDouble("tms"));
        link.Ask("count", 2);
        Assert.Single(LogIn($"{second + 100};3").Messages);
        Assert.Single(LogIn().Messages);
    }

    [Fact]
    public void Events_are_not_lost_if_the_game_has_to_log_in_anew_before_it_reconnects()
    {
        var link = LogIn();
        link.Ask("count", 1);
        _server.Leave(link);
        _clock.Now += TimeSpan.FromMinutes(1);
        _server.Push(1000, "found", Amf.NewArray());

        // The game reports the server's time that it has received last. Here, this time comes from the answer to the
        // new login, and is later than the missed event.
        _clock.Now += TimeSpan.FromMinutes(1);
        link = LogIn($"{_clock.Now.ToUnixTimeSeconds()};2", mayFollow: true);
        Assert.Equal(["found"], link.Messages[1..].Select(Event));
    }

    [Fact]
    public void A_connection_that_changes_to_another_player_does_not_lock_out_the_first()
    {
        var link = LogIn();
        var (uid, key) = _server.Login("other device");
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key });
        LogIn().Ask("count", 1);
        Assert.False(link.IsClosed);
        link.Ask("count", 1);
        Assert.Equal(1, Count());
    }

    [Fact]
    public void The_game_receives_only_the_parts_of_the_state_that_have_changed()
    {
        _commands.Add("pay", call => call.State["money"]["2"] = call.State["money"].GetInt("2") + 1);
        _commands.Add("upgrade", call =>
        {
            call.State["money"]["2"] = call.State["money"].GetInt("2") - 1;
            call.State["level"] = 2;
            call.GameKnows("money");
        });
        _commands.Add("choose", call => call.State["deckIndex"] = 2);
        _commands.Add("show", call =>
        {
            call.State["rating"] = 5;
            call.StateWithinReply = true;
        });
        var link = LogIn();
        link.Ask("fp", 1);
        link.Ask("choose", 2);
        Assert.Equal(3, link.Messages.Count);

        // The command changes only the money. The server also sends the times of the regeneration, because the game
        // needs both to calculate the amounts.
        Assert.False(link.Ask("pay", 3).ContainsKey("ev"));
        Assert.Equal(["money", "regeneration"], Parts(link.Messages[^1]));
        link.Ask("upgrade", 4);
        Assert.Equal(["level"], Parts(link.Messages[^1]));
        Assert.Equal(["rating"], Parts(link.Ask("show", 5)));
        Assert.Equal("show;5", link.Messages[^1].GetString("sq"));

        // After a refused command, the server sends the whole state. It only leaves out the number of the chosen deck,
        // because a running game chooses the deck itself.
        link.Ask("refuse", 6);
        Assert.Equal(["level", "money", "rating", "regeneration", "uid"], Parts(link.Messages[^1]));

        static IEnumerable<string> Parts(Amf message) => message["ev"][0]["data"].Content.Keys.Order();
    }

    [Fact]
    public void Changes_that_the_game_has_made_itself_are_only_sent_if_it_has_received_other_values_since()
    {
        _commands.Add("upgrade", call =>
        {
            call.State["money"]["2"] = call.State["money"].GetInt("2") - 1;
            call.State["level"] = call.State.GetInt("level") + 1;
            call.GameKnows("money");
        });
        var link = LogIn();
        var heard = link.Messages[0].GetDouble("state");
        Assert.Equal(["level"], Upgrade(1));

        // The connection was lost, and the game reports which state it has received last. It has missed only the change
        // of the level.
        link = LogIn("5;2", heard: heard);
        Assert.Equal(["level"], link.Messages[0]["ev"][0]["data"].Content.Keys);
        Assert.Equal(["level"], Upgrade(2));

        // After a refusal, the server sends the whole state. The game has made two more upgrades before receiving it,
        // so the server must send the money again after each of them.
        link.Ask("refuse", 3);
        Assert.Equal(["level", "money", "regeneration"], Upgrade(4));
        Assert.Equal(["level", "money", "regeneration"], Upgrade(5));
        heard = link.Messages[^1].GetDouble("state");
        Assert.Equal(["level"], Upgrade(6));

        // After a restart, the server doesn't know any more what it has sent to the game. It must send everything
        // again.
        _accounts.Dispose();
        (_accounts, _server) = Start();
        link = LogIn("5;7", heard: heard);
        Assert.Equal(["level", "money", "regeneration", "uid"], link.Messages[0]["ev"][0]["data"].Content.Keys.Order());
        Assert.Equal(["level", "money", "regeneration"], Upgrade(8));

        IEnumerable<string> Upgrade(int number)
        {
            link.Ask("upgrade", number, message => message["state"] = heard);
            return link.Messages[^1]["ev"][0]["data"].Content.Keys.Order();
        }
    }

    [Fact]
    public void A_command_that_was_on_its_way_during_a_reload_is_carried_out_once()
    {
        var link = LogIn();
        var heard = link.Messages[0].GetDouble("state");
        for (var i = 0; i < 2; i++)
        {
            link.Ask("count", 1, message => message["state"] = heard);
            link.Ask("keep", 2 + i, message => (message["state"], message["v"]) = (heard + i, $"{i}"));
            link = LogIn();
        }

        Assert.Equal(2, Count());
    }

    /// <summary>Otherwise, a player could fill the server's disk.</summary>
    [Theory]
    [InlineData("run")]
    [InlineData("\0")]
    public void Only_the_latest_answers_are_saved_whatever_a_game_calls_its_run(string run)
    {
        _run = run;
        var link = LogIn();
        using var data = new Database(_file);
        data.Run("INSERT INTO answers (uid, sq, said, reply, state_within) VALUES (1000, 'count;1', 'as in earlier versions', x'00', 0)");
        for (var number = 1; number <= 300; number++)
        {
            link.Ask(number <= 150 ? "keep" : "count", number, message => message["result"] = number);
        }

        Assert.InRange(data.Get<long>("SELECT count(*) FROM answers"), 200, 219);
    }

    /// <summary>
    /// Two games of the same player take turns, and each loses the reply to its last command. When it is its turn
    /// again, it is reloaded and repeats that command first.
    /// </summary>
    /// <param name="isRestarted">Whether the server restarts between the turns.</param>
    [Theory]
    [InlineData(2, false)]
    [InlineData(30, false)]
    [InlineData(2, true)]
    public void A_command_without_a_reply_is_carried_out_once_even_if_the_player_has_played_elsewhere_since(int commands, bool isRestarted)
    {
        var repeat = new Action<TestLink>?[2];
        var numbers = new int[2];
        for (var turn = 0; turn < 6; turn++)
        {
            var game = turn % 2;
            _run = $"{game}";
            var link = LogIn();
            repeat[game]?.Invoke(link);
            for (var i = 0; i < commands; i++)
            {
                var number = ++numbers[game];
                var count = Ask(link, number);
                repeat[game] = next => Assert.Equal(count, Ask(next, number));
            }

            if (isRestarted)
            {
                _accounts.Dispose();
                (_accounts, _server) = Start();
            }
        }

        Assert.Equal(6 * commands, Count());

        static int Ask(TestLink link, int number) => link.Ask("count", number)["data"].GetInt("count");
    }

    /// <param name="runs">Ids of the games' runs, which are empty in earlier versions.</param>
    [Theory]
    [InlineData("first", "second")]
    [InlineData("", "")]
    public void Two_games_of_one_player_do_not_get_each_others_replies(params string[] runs)
    {
        for (var turn = 0; turn < 4; turn++)
        {
            // Two games of the same player take turns. Both number their commands from 1, so the numbers alone don't
            // identify a command.
            _run = runs[turn % 2];
            Assert.Equal(turn + 1, LogIn().Ask("count", 1 + (turn / 2))["data"].GetInt("count"));
        }
    }

    /// <summary>Otherwise, thousands of logins without a game could fill the server's memory.</summary>
    [Fact]
    public void Only_players_whose_game_has_received_their_state_stay_in_memory()
    {
        _server.Login("device");
        _server.Login("device");
        Assert.Empty(_accounts.Present);
        var link = LogIn();
        _server.Login("device");
        Assert.Single(_accounts.Present);
        link.Ask("count", 1);
        Assert.Equal(1, Count());
    }

    [Theory]
    [InlineData("refuse", "NO")]
    [InlineData("fail", "SERVER_ERROR")]
    public void A_failed_command_changes_nothing_and_the_game_receives_the_true_state(string command, string error)
    {
        var link = LogIn();
        link.Ask("count", 1);
        Assert.Equal(error, link.Ask(command, 2).GetString("err"));
        Assert.Equal(1, Count());
        Assert.Equal(1, link.Messages[^1]["ev"][0]["data"].GetInt("count"));
    }

    /// <summary>
    /// While the disk is full, the server doesn't reply to the result of a battle, so that the game sends it again
    /// later. It refuses commands that the player can repeat.
    /// </summary>
    [Fact]
    public void While_data_cannot_be_written_cached_commands_get_no_reply_and_others_an_error()
    {
        var link = LogIn();
        link.Ask("keep", 1);
        using (var disk = new Database(_file))
        {
            disk.Run("CREATE TRIGGER full BEFORE UPDATE ON players BEGIN SELECT RAISE(ABORT, 'The disk is full'); END");
            var heard = link.Messages.Count;
            Assert.True(link.Send(Result()));
            Assert.True(link.Send(Result()));
            Assert.Equal(heard, link.Messages.Count);
            Assert.Equal("SERVER_ERROR", link.Ask("count", 3).GetString("err"));
            disk.Run("DROP TRIGGER full");
        }

        Assert.True(link.Send(Result()));
        Assert.Equal(2, link.Messages[^2]["data"].GetInt("count"));
        Assert.Equal(2, Count());

        static Amf Result() => new() { ["sq"] = "keep;2", ["rc"] = "keep", ["result"] = 2 };
    }

    [Fact]
    public void Unknown_commands_get_a_reply()
    {
        var reply = LogIn().Ask("noSuchCommand", 1);
        Assert.Equal("noSuchCommand;1", reply.GetString("sq"));
        Assert.False(reply.ContainsKey("err"));
        Assert.True(reply.GetDouble("tms") > 1e9);
    }

    [Fact]
    public void Only_the_latest_login_of_a_player_may_send_commands()
    {
        var old = LogIn();
        var link = LogIn();
        Assert.Equal("newLogin", old.Messages[^1]["ev"][0].GetString("ec"));
        Assert.True(old.IsClosed);
        Assert.False(old.Send("count", 1));
        link.Ask("count", 1);
        Assert.Equal(1, Count());
        Assert.False(new TestLink(_server).Send("count", 1));
    }

    /// <summary>
    /// The first game may still have purchases that its player has made elsewhere since. It must not send them, not
    /// even if the server was restarted in between.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_game_that_reconnects_learns_that_its_player_has_continued_elsewhere(bool isServerNew)
    {
        Assert.Equal((true, false, ""), Enter("first", null));
        Assert.Equal((true, false, ""), Enter("first", "5;2"));
        Assert.Equal((true, true, ""), Enter("second", null));
        Assert.Equal((false, false, "newLogin"), Enter("first", "5;3"));

        // The answer can be lost, so it is repeated until the game sends a command.
        Assert.Equal((true, true, ""), Enter("second", "5;2", sendsCommand: true));
        Assert.Equal((true, false, ""), Enter("second", "5;2"));
        Assert.Equal((true, true, ""), Enter("first", null, sendsCommand: true));
        Assert.Equal((true, false, ""), Enter("first", null));
        Assert.Equal((false, false, "newLogin"), Enter("second", "5;3"));

        // Earlier versions of the game don't name their run.
        Assert.Equal((true, false, ""), Enter("", "5;3"));
        Assert.Equal((false, false, "newLogin"), Enter("first", "5;3"));

        (bool IsIn, bool HasPlayedElsewhere, string Event) Enter(string run, string? reconnect, bool sendsCommand = false)
        {
            if (isServerNew)
            {
                _accounts.Dispose();
                (_accounts, _server) = Start();
            }

            (var uid, _key) = _server.Login("device");
            var link = new TestLink(_server);
            link.Send(new Amf
            {
                ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = _key, ["reconnectUniqid"] = Amf.Parse(reconnect), ["run"] = run,
            });
            var reply = link.Messages[0];
            if (sendsCommand)
            {
                link.Ask("count", 1);
            }

            return (reply.GetBool("rs"), reply.GetBool("playedElsewhere"), reply.GetBool("rs") ? "" : Event(reply));
        }
    }

    [Fact]
    public void Long_replies_arrive_complete()
    {
        _commands.Add("long", call => call.Data["text"] = new string('x', 200_000));
        Assert.Equal(200_000, LogIn().Ask("long", 1)["data"].GetString("text").Length);
    }

    [Fact]
    public void Data_written_by_a_newer_version_is_left_alone()
    {
        _accounts.Dispose();
        using (var data = new Database(_file))
        {
            data.Run("PRAGMA user_version = 1000");
        }

        var written = File.ReadAllBytes(_file);
        Assert.Contains("newer game", Assert.Throws<OutdatedGameException>(() => new AccountStore(_file)).Message);
        Assert.Equal(written, File.ReadAllBytes(_file));
    }

    private static void Count(Call call) => call.Data["count"] = call.State["count"] = call.State.GetInt("count") + 1;

    private static string Event(Amf message) => message["ev"][0].GetString("ec");

    /// <summary>Returns the count that the server has sent to the game most recently.</summary>
    private static int Told(TestLink link) => link.Messages[^1]["ev"][0]["data"].GetInt("count");

    private (AccountStore Accounts, GameServer Server) Start()
    {
        // Advances the clock, because a real server also needs some time to start.
        _clock.Now += TimeSpan.FromSeconds(1);
        var accounts = new AccountStore(_file);
        return (accounts, new GameServer(accounts, _commands, new NoRules(), _clock));
    }

    /// <summary>
    /// Over HTTP, a game that reconnects keeps the same link. The server must then count its messages from 0 again,
    /// because tests compare this number with the messages that the game has received.
    /// </summary>
    [Fact]
    public void A_new_login_over_the_same_link_counts_its_messages_from_the_start()
    {
        var link = LogIn();
        link.Ask("count", 1);
        link.Messages.Clear();
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = "1000", ["key"] = _key });
        link.Ask("count", 2);
        Assert.Equal(link.Messages.Count, _server.CountSent(1000));
    }

    /// <param name="inCommand">Null for an older game, which reports its content only when it logs in.</param>
    [Theory]
    [InlineData("old", null, true)]
    [InlineData("new", null, false)]
    [InlineData("new", "old", true)]
    public void The_server_recognises_commands_that_were_queued_with_outdated_content(string atLogin, string? inCommand, bool isOutdated)
    {
        _commands.Add("look", static call => call.Data["isOutdated"] = call.IsContentOutdated ? 1 : 0);
        _server = new GameServer(_accounts, _commands, new NoRules(), _clock) { IsContentOutdated = static version => version == "old" };
        var (uid, key) = _server.Login("device");
        var link = new TestLink(_server);
        link.Send(new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key, ["v"] = atLogin });
        var reply = link.Ask("look", 1, message =>
        {
            if (inCommand != null)
            {
                message["v"] = inCommand;
            }
        });
        Assert.Equal(isOutdated, reply["data"].GetBool("isOutdated"));
    }

    private TestLink LogIn(string? reconnect = null, bool mayFollow = false, double heard = 0)
    {
        (var uid, _key) = _server.Login("device");
        var link = new TestLink(_server);
        link.Send(new Amf
        {
            ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = _key, ["reconnectUniqid"] = Amf.Parse(reconnect),
            ["state"] = heard, ["run"] = _run,
        });
        Assert.True(link.Messages[0].GetBool("rs"));
        Assert.True(mayFollow || link.Messages.Count == 1);
        return link;
    }

    private int Count()
    {
        using var other = new AccountStore(_file);
        return other.Find(1000)!.State.GetInt("count");
    }

    internal sealed class NoRules : IPlayerRules
    {
        public Amf Create(long uid, DateTimeOffset time) => new()
        {
            ["uid"] = (int)uid, ["money"] = new Amf { ["2"] = 5 }, ["regeneration"] = new Amf { ["money"] = Amf.NewArray() }, ["deckIndex"] = 1,
        };

        public Amf? Refresh(Amf state, DateTimeOffset now) => null;

        public Amf? StartGame(Account account, bool isResultComing) => null;
    }
}
