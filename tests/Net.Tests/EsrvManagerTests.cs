/*
 * Tests EsrvManager and CommandsCache against a ScriptedServer, whose Script decides what each
 * request gets: a reply, or nothing if it returns null. The server notes the messages it receives,
 * and Names lists one field of each, so most tests end by comparing that list with the expected
 * traffic. The client's frames run only in Until, which waits for something to happen, and in
 * Step, which gives unwanted things time to happen. The server works outside these frames, so a
 * Script may run while the game stands still. Tests usually connect first and replace Script
 * afterwards, which leaves the login untouched.
 */
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net;

public sealed class EsrvManagerTests : IDisposable
{
    private readonly List<string> _log = [];
    /// <summary>
    /// Log is shared by the whole process, so the sink must be removed or it would go on filling
    /// this test's list.
    /// </summary>
    private readonly IDisposable _sink;
    private readonly GameClient _client = new();
    private ScriptedServer _server = new(ScriptedServer.Reply);

    public EsrvManagerTests() => _sink = Log.AddSink((_, line) =>
    {
        // Lines can come from threads other than the test's, and a List can't take additions from
        // several threads at once.
        lock (_log)
        {
            _log.Add(line);
        }
    });

    public void Dispose()
    {
        _client.Dispose();
        _server.Dispose();
        _sink.Dispose();
    }

    [Fact]
    public void Commands_wait_for_the_login_and_are_sent_in_order()
    {
        new TestCommand("a").Send();
        new TestCommand("b").Send();
        Assert.NotNull(_client.Connect(_server.Session).Reply);
        _client.Until(() => _server.Names().Length == 3);
        // The login is sent last but goes out first, with number 0. The two waiting commands then
        // get 1 and 2.
        Assert.Equal(["auth;0", "a;1", "b;2"], _server.Names("sq"));
    }

    [Fact]
    public void No_command_is_sent_after_a_refused_login()
    {
        // The answer has the right number but doesn't confirm the login, which the game must treat
        // as a refusal.
        _server.Script = request => new Amf { ["sq"] = request.GetString("sq") };
        Assert.Equal("response: false", _client.Connect(_server.Session).Error);
        new TestCommand("a").Send();
        // A few frames give the manager the chance to send the command wrongly. Without them, the
        // check below would prove nothing.
        Step(5);
        Assert.Equal(["auth"], _server.Names());
    }

    [Fact]
    public void Pushed_events_are_raised_before_the_reply_is_handled()
    {
        var order = new List<string>();
        using var subscription = Streams.Subscribe<Amf>(SyncEvent.UpdateUserInfo, data => order.Add(data["x"]));
        _server.Script = request =>
        {
            var reply = ScriptedServer.Reply(request);
            // The first and the third event both raise UpdateUserInfo. The unknown one between
            // them must be skipped without stopping the rest.
            reply["ev"] = Amf.Parse(new[]
            {
                new Amf { ["ec"] = "userInfo", ["data"] = new Amf { ["x"] = "1" } },
                new Amf { ["ec"] = "unknown" },
                new Amf { ["ec"] = "mailUpdate", ["data"] = new Amf { ["x"] = "2" } },
            });
            return reply;
        };
        _client.Connect(_server.Session);
        // The script was already active during the login, so the login's reply has raised the same
        // events.
        order.Clear();
        var command = new TestCommand("a") { OnSuccess = _ => order.Add("reply") };
        command.Send();
        _client.Until(() => order.Count == 3);
        Assert.Equal(["1", "2", "reply"], order);
    }

    [Theory]
    [InlineData(1e300)]
    [InlineData(double.NaN)]
    [InlineData(253402300799.0)]
    public void An_impossible_server_time_does_not_block_later_commands(double time)
    {
        _client.Connect(_server.Session);
        // Set after the login, so the bad time first arrives with the reply to "a". The reply to
        // "b" then shows that the queue still moves.
        _server.Script = request => new Amf { ["sq"] = request.GetString("sq"), ["tms"] = time };
        _client.Ask(new TestCommand("a"));
        _client.Ask(new TestCommand("b"));
        Assert.Contains("#esrv# The server's time is out of range", _log);
    }

    [Fact]
    public void A_message_that_the_server_repeats_is_processed_once()
    {
        var heard = 0;
        using var subscription = Streams.Subscribe<Amf>(SyncEvent.MatchingDuelSuccess, _ => heard++);
        // The third message has the id of the first and must be dropped, so three messages raise
        // two events. They go straight to the manager, without a connection.
        foreach (var id in (string[])["a", "b", "a"])
        {
            _client.Manager.ProcessDataFromAmf(new Amf
            {
                ["id"] = id, ["ev"] = Amf.Parse(new[] { new Amf { ["ec"] = "matchingSuccess", ["data"] = Amf.NewArray() } }),
            });
        }

        Assert.Equal(2, heard);
    }

    [Fact]
    public void A_refused_command_gets_the_error_and_closes_the_waiting_screen()
    {
        _client.Connect(_server.Session);
        _server.Script = request => new Amf { ["sq"] = request.GetString("sq"), ["err"] = "NO" };
        string? error = null;
        new TestCommand("slow") { OnError = e => error = e }.Send();
        // The screen opens within Send, before any frame runs, so the player gets no moment to
        // press a button again.
        Assert.True(_client.IsWaitingScreenOpen);
        _client.Until(() => error != null);
        Assert.Equal("NO", error);
        Assert.False(_client.IsWaitingScreenOpen);
        // Ask turns the error into an exception. That it gets an answer at all shows that the
        // refused command has left the queue.
        Assert.Equal("NO", Assert.Throws<InvalidOperationException>(() => _client.Ask(new TestCommand("a"))).Message);
    }

    /// <summary>The player closes the game right after several changes, of which at most one has been sent.</summary>
    [Theory]
    [InlineData("a;1", "b;2", "c;3")]
    [InlineData("a;1")]
    public void When_the_game_ends_it_sends_its_last_commands_but_does_not_wait_long_for_a_silent_server(params string[] sent)
    {
        _client.Connect(_server.Session);
        // A single expected message marks the case of the silent server, which never answers after
        // the login.
        _server.Script = request => sent.Length == 1 ? null : ScriptedServer.Reply(request);
        foreach (var name in (string[])["a", "b", "c"])
        {
            new TestCommand(name).Send();
        }

        // The time is over when the silent server has received the first command.
        _client.Manager.SendRest(TimeSpan.FromSeconds(1), new TestClock(() => sent.Length == 1 && _server.Names().Length == 2 ? 1 : 0));
        // One command is under way at a time. The silent server therefore sees only "a", while the
        // other one gets all three, although the test runs no frame after sending them.
        Assert.Equal(["auth;0", .. sent], _server.Names("sq"));
        Assert.False(_client.Manager.IsConnected);
    }

    /// <summary>
    /// Two handlers throw an exception. The other handlers must still get their messages, and the player must be able
    /// to continue.
    /// </summary>
    [Fact]
    public void A_handler_that_throws_does_not_keep_messages_from_other_handlers()
    {
        var heard = new List<string>();
        // The event for this handler comes first in the message, so its exception would hide the
        // season event if the manager didn't catch it.
        using var failing = Streams.Subscribe<Amf>(SyncEvent.QuestIsUpdated, static _ => throw new InvalidOperationException("a screen's fault"));
        using var sound = Streams.Subscribe<Amf>(SyncEvent.SeasonEnd, _ => heard.Add("event"));
        _client.Connect(_server.Session);
        _server.Script = request =>
        {
            var reply = ScriptedServer.Reply(request);
            reply["ev"] = Amf.Parse(new[] { new Amf { ["ec"] = "questIsUpdated", ["data"] = 1 }, new Amf { ["ec"] = "seasonEnd", ["data"] = 1 } });
            return reply;
        };
        new TestCommand("slow")
        {
            OnSuccess = _ =>
            {
                // Noted before the exception, because the wait below counts this entry.
                heard.Add("reply");
                throw new InvalidOperationException("another one's");
            },
        }.Send();
        _client.Until(() => heard.Count == 2);
        Assert.Equal(["event", "reply"], heard);
        // The screen must close even though the command's own handler has failed. Otherwise it
        // would cover the buttons for good.
        Assert.False(_client.IsWaitingScreenOpen);
    }

    /// <summary>
    /// The waiting screen covers the buttons. If it closed before the last reply, the player could press a button again
    /// and buy twice.
    /// </summary>
    [Fact]
    public void The_waiting_screen_stays_open_until_the_last_reply_has_arrived()
    {
        _client.Connect(_server.Session);
        var covered = new List<bool>();
        _server.Script = request =>
        {
            // Only the first "slow" passes this check. Later requests, including the new login and
            // the repeated "slow", get a normal reply.
            if (request.GetString("rc") != "slow" || covered.Count > 0)
            {
                return ScriptedServer.Reply(request);
            }

            // First value: the state of the screen while the command is at the server, just before
            // the connection breaks.
            covered.Add(_client.IsWaitingScreenOpen);
            _server.Drop();
            return null;
        };
        new TestCommand("slow")
        {
            OnSuccess = _ =>
            {
                covered.Add(_client.IsWaitingScreenOpen);
                // Sent from within the handler of the first reply. The new command must count as
                // waiting before the old one is finished, or the screen would close between the
                // two.
                new TestCommand("slow") { OnSuccess = _ => covered.Add(_client.IsWaitingScreenOpen) }.Send();
            },
        }.Send();
        _client.Until(() => covered.Count == 3);
        Assert.Equal([true, true, true], covered);
        Assert.False(_client.IsWaitingScreenOpen);
    }

    [Fact]
    public void A_command_that_timed_out_is_sent_again_with_the_same_number()
    {
        var session = _server.Session;
        session.Esrv!.ConnectionSettings.RequestTimeout = 1;
        _client.Connect(session);
        // The current message is already in the list. The first "a" makes it 2 long and gets an
        // answer without a number, which fits no command. The repeated "a" makes it 3 long and
        // gets a real reply.
        _server.Script = request => _server.Names().Length > 2 ? ScriptedServer.Reply(request) : new Amf();
        var timeouts = 0;
        Amf? reply = null;
        new TestCommand("a") { OnTransportError = _ => timeouts++, OnSuccess = r => reply = r }.Send();
        _client.Until(() => reply != null);
        // The timeout is reported to the command, but the command stays in the queue and can still
        // succeed.
        Assert.Equal(1, timeouts);
        Assert.Equal(["auth;0", "a;1", "a;1"], _server.Names("sq"));
    }

    [Fact]
    public void After_a_lost_connection_the_game_reconnects_and_sends_the_command_again()
    {
        _client.Connect(_server.Session);
        var login = 0;
        _server.Script = request =>
        {
            // The counter is 0 until this script has answered something. So the first fightFinish
            // is dropped, the new login is answered, and the second fightFinish gets through.
            if (request.GetString("rc") == "fightFinish" && login == 0)
            {
                _server.Drop();
                return null;
            }

            login++;
            return ScriptedServer.Reply(request);
        };
        Assert.NotNull(_client.Ask(new CachedTestCommand("x")));
        // The new login starts at 0 again, but the command keeps number 1. The same number is what
        // lets a server recognise a repeated command.
        Assert.Equal(["auth;0", "fightFinish;1", "auth;0", "fightFinish;1"], _server.Names("sq"));
        // The first login may leave the field out or send it empty.
        Assert.False(_server.Messages[0].ContainsKey("reconnectUniqid") && _server.Messages[0].GetString("reconnectUniqid") != "");
        Assert.EndsWith(";2", _server.Messages[2].GetString("reconnectUniqid"));
        // A reconnect must describe the game just as the first login did. Both values come from
        // GameClient.Identity, where the version is 1.0.7.
        Assert.Equal(["7 a1", "7 a1"], new[] { 0, 2 }.Select(i => $"{_server.Messages[i].GetString("version")} {_server.Messages[i].GetString("animations")}"));
        // The result that is still in the cache sets this flag.
        Assert.True(_server.Messages[2].GetBool("disableLoginFines"));
        Assert.False(_client.IsWaitingScreenOpen);
        Assert.False(_client.Cache.HasCachedCommand());
    }

    /// <summary>The login has a field "v" of its own, which the game sends to every server.</summary>
    [Fact]
    public void Only_servers_that_number_the_players_states_get_the_number_and_the_contents_version_with_each_command()
    {
        var session = _server.Session;
        session.Esrv!.Tag = "content";
        _client.Connect(session);
        _client.Ask(new TestCommand("a"));
        // No reply has contained a state yet, so the command has neither "state" nor "v".
        Assert.Equal(["key", "value", "sq", "rc"], _server.Messages[^1].Content.Keys);

        var isLost = false;
        _server.Script = request =>
        {
            if (!isLost && request.GetString("rc") == "c")
            {
                isLost = true;
                _server.Drop();
                return null;
            }

            var reply = ScriptedServer.Reply(request);
            reply["state"] = 5;
            return reply;
        };
        _client.Ask(new TestCommand("b"));
        _client.Ask(new TestCommand("c"));
        Assert.Equal(["key", "value", "state", "v", "sq", "rc"], _server.Messages[^1].Content.Keys);
        // In order: the login with its own "v"; "a" and "b", sent before a state was known; "c",
        // which is lost; the new login; and "c" again. The state from the reply to "b" thus
        // survives the reconnect.
        Assert.Equal(["content", "", "", "content", "content", "content"], _server.Names("v"));
    }

    /// <summary>
    /// The server may have been replaced by another one, which doesn't know the old login. So the game first tries to
    /// log in again.
    /// </summary>
    [Fact]
    public void A_game_that_cannot_reconnect_logs_in_again_once_before_it_asks_the_player()
    {
        var logins = 0;
        // Takes the part of the loader: when the manager asks for a new login, the handler starts
        // one with the server's session.
        using var subscription = Streams.Subscribe(SyncEvent.Reconnect, () =>
        {
            logins++;
            _client.Manager.Reconnect(_server.Session);
        });
        _client.Connect(_server.Session);
        _server.Script = _ =>
        {
            _server.Drop();
            return null;
        };
        Amf? reply = null;
        new TestCommand("a") { OnSuccess = r => reply = r }.Send();
        _client.Until(() => _client.NetworkErrors == 1);
        Assert.Equal(1, logins);
        // After "a", only logins go out. The command itself must wait until one of them is
        // confirmed.
        Assert.Equal(["auth", "a", "auth", "auth", "auth"], _server.Names());

        _server.Script = ScriptedServer.Reply;
        // Stands for the player's decision to try again after the error message.
        _client.Manager.Reconnect(_server.Session);
        _client.Until(() => reply != null);
        Assert.Equal("a;1", _server.Names("sq")[^1]);

        // After a successful login, the game may log in again if the connection is lost once more.
        _server.Script = request =>
        {
            // The server drops everything until the manager has asked for a second full login, and
            // answers from then on.
            if (logins == 2)
            {
                return ScriptedServer.Reply(request);
            }

            _server.Drop();
            return null;
        };
        _client.Ask(new TestCommand("b"));
        // Two logins but still one error: the successful login in between allows a new silent
        // attempt, so the player isn't asked again.
        Assert.Equal((2, 1), (logins, _client.NetworkErrors));
    }

    [Fact]
    public void A_connection_lost_during_the_login_is_reported_and_not_tried_again()
    {
        _server.Script = _ =>
        {
            _server.Drop();
            return null;
        };
        Assert.NotNull(_client.Connect(_server.Session).Error);
        // Twenty frames leave room for a second attempt, which must not come.
        Step(20);
        Assert.Equal(["auth"], _server.Names());
    }

    [Fact]
    public void A_reply_that_is_still_unread_when_the_connection_is_closed_is_ignored()
    {
        _client.Connect(_server.Session);
        var replies = 0;
        new TestCommand("a") { OnSuccess = _ => replies++ }.Send();
        // One frame is enough to send the command.
        Step(1);
        // Until would run frames here and could handle the reply before the connection is closed.
        // This wait leaves the game standing still.
        Assert.True(SpinWait.SpinUntil(() => _server.Names().Length == 2, TimeSpan.FromMinutes(2)));

        // Give the reply time to arrive. The game can't handle it yet, because no frame runs.
        Thread.Sleep(50);
        _client.Manager.Disconnect();
        Step(5);
        Assert.Equal(0, replies);
        Assert.Equal(0, _client.NetworkErrors);
    }

    [Fact]
    public void Cached_commands_survive_a_restart_and_are_sent_once()
    {
        // There is no connection yet, so sending only saves the command and puts it in the queue.
        new CachedTestCommand("one").Send();
        new CachedTestCommand("two").Send();
        Assert.Equal(2, _client.Cache.LoadCommands().Count);

        // The commands are saved, and they are also still in the queue, because the game hasn't been restarted. They
        // must be sent only once.
        Task? sending = null;
        _client.Connect(_server.Session, onLogin: () => sending = _client.Cache.SendCommands());
        Assert.True(_server.Messages[0].GetBool("disableLoginFines"));
        _client.Until(() => sending!.IsCompleted);
        _client.Cache.Clear();
        // A second copy from the queue would go out in these frames.
        Step(5);
        // The login has no text, hence the empty first entry.
        Assert.Equal(["", "one", "two"], _server.Names("text"));
        Assert.Empty(_client.Settings.FindKeys(CommandsCache.CachedCommands));

        new CachedTestCommand("three").Send();
        var key = Assert.Single(_client.Settings.FindKeys(CommandsCache.CachedCommands));
        // Puts two unusable entries before the good one: the first lacks the form of a saved
        // command, and the second has a name that GameClient has no factory for. Loading must skip
        // both and keep the third.
        _client.Settings.SetString(key, "damaged|Other;e30=|" + _client.Settings.GetString(key));
        using var next = new GameClient(_client.Settings);
        Assert.Single(next.Cache.LoadCommands());
    }

    [Fact]
    public void Commands_of_one_player_are_never_sent_for_another()
    {
        _client.Connect(_server.Session);
        _client.Manager.Disconnect();
        // The connection is closed, so both commands wait. This one is also saved, and the next
        // one exists only in the queue.
        new CachedTestCommand("result").Send();
        new TestCommand("setUserSettings").Send();

        // Another player logs in: first in a game that was started again, and then in this one. Neither game may send
        // the first player's commands.
        var other = _server.Session;
        other.Uid = 1001;
        using (var next = new GameClient(_client.Settings))
        {
            // Before a login, the new game doesn't know its player and still counts the saved
            // result. After the login of someone else, it must not.
            Assert.True(next.Cache.HasCachedCommand());
            next.Connect(other);
            Assert.False(next.Cache.HasCachedCommand());
        }

        _client.Connect(other);
        _client.Ask(new TestCommand("a"));
        // Three logins and the new command: neither the result nor the settings of the first
        // player have gone out.
        Assert.Equal(["auth", "auth", "auth", "a"], _server.Names());
    }

    /// <summary>
    /// Each server counts its players from the same number, so the player's id alone doesn't show to whom a result
    /// belongs.
    /// </summary>
    [Fact]
    public void A_saved_result_waits_until_its_player_is_back_on_its_server()
    {
        _client.Connect(At("home"));
        _client.Manager.Disconnect();
        new CachedTestCommand("waiting").Send();
        // None of these matches player 1000 on "home": the first has another server, the second no
        // server name, the third another player.
        foreach (var elsewhere in new[] { At("another"), At(null), At("home", 1001) })
        {
            using var guest = new GameClient(_client.Settings);
            guest.Connect(elsewhere);
            Assert.False(guest.Cache.HasCachedCommand());
            // Clearing a guest's cache must not delete the result that belongs to someone else.
            guest.Cache.Clear();
        }

        using var next = new GameClient(_client.Settings);
        Task? sending = null;
        next.Connect(At("home"), onLogin: () => sending = next.Cache.SendCommands());
        next.Until(() => sending!.IsCompleted);
        next.Cache.Clear();
        // The five logins have no text: the first player's, those of the three guests and that of
        // the returning player. The result follows only the last.
        Assert.Equal(["", "", "", "", "", "waiting"], _server.Names("text"));
        Assert.Equal([false, false, false, false, true], _server.Messages.Take(5).Select(static login => login.GetBool("disableLoginFines")));
        Assert.Empty(_client.Settings.FindKeys(CommandsCache.CachedCommands));

        Session At(string? server, long uid = 1000)
        {
            var session = _server.Session;
            (session.ServerId, session.Uid) = (server, uid);
            return session;
        }
    }

    /// <summary>
    /// The player has logged in elsewhere while this game was asleep. The server refuses the game's old login and
    /// reports the reason.
    /// </summary>
    [Fact]
    public void A_game_that_another_login_replaces_gives_way_without_a_network_error()
    {
        _client.Connect(_server.Session);
        var told = 0;
        using var subscription = Streams.Subscribe<Amf>(SyncEvent.ParallelSessionDetected, _ =>
        {
            told++;
            _client.Manager.GiveWay();
        });
        var answer = _server.Script;
        // The connection breaks at each command, and each new login is refused with the event that
        // reports the other device.
        _server.Script = request =>
        {
            if (request.GetString("rc") != "auth")
            {
                _server.Drop();
                return null;
            }

            return new Amf
            {
                ["sq"] = request.GetString("sq"), ["rs"] = Amf.Parse(false),
                ["ev"] = Amf.Parse(new[] { new Amf { ["ec"] = "newLogin", ["data"] = Amf.NewArray() } }),
            };
        };
        new TestCommand("a").Send();
        _client.Until(() => told > 0);
        Step(30);
        // The three messages are the first login, "a" and the refused login. A game that kept
        // trying would have sent more within the 30 frames.
        Assert.Equal((1, 0, false, 3), (told, _client.NetworkErrors, _client.IsWaitingScreenOpen, _server.Names().Length));

        // The player's battle may end now. The waiting screen would cover the message about the other login forever.
        new TestCommand("slow").Send();
        Step(30);
        Assert.False(_client.IsWaitingScreenOpen);
        _server.Script = answer;
        // A new connection ends the state of having given way, so the waiting screen works again.
        _client.Connect(_server.Session);
        new TestCommand("slow").Send();
        Assert.True(_client.IsWaitingScreenOpen);
    }

    /// <summary>
    /// On the other device, the player may have bought the same thing or changed the same deck. Only the results of
    /// battles and the like still count.
    /// </summary>
    [Fact]
    public void A_game_that_has_given_way_later_sends_only_its_saved_commands()
    {
        _client.Connect(_server.Session);
        // The silent server keeps "buy" unanswered, so it is still in the queue when the game
        // gives way.
        _server.Script = static _ => null;
        new TestCommand("buy").Send();
        _client.Until(() => _server.Names().Length == 2);
        new CachedTestCommand("result").Send();
        new TestCommand("deck").Send();
        _client.Manager.GiveWay();
        // Commands sent after giving way are dropped too, unless they are saved ones.
        new TestCommand("deck").Send();

        _server.Script = ScriptedServer.Reply;
        _client.Connect(_server.Session);
        _client.Ask(new TestCommand("new"));
        // "buy" appears once, from before, and "deck" not at all. The saved result goes out after
        // the new login.
        Assert.Equal(["auth", "buy", "auth", "fightFinish", "new"], _server.Names());
    }

    [Fact]
    public void A_cached_command_is_on_disk_before_it_is_sent()
    {
        var folder = Directory.CreateTempSubdirectory("kesh-");
        var file = Path.Combine(folder.FullName, "settings.json");
        var settings = new PersistentSettings(file);
        using var client = new GameClient(settings);
        client.Connect(_server.Session);
        // Holding the lock file keeps the settings from being written, so the result must not
        // leave the game yet.
        using (new FileStream(file + ".lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None))
        {
            new CachedTestCommand("result").Send();
            // Step would run the frames of the other client, so this loop runs them for the client
            // under test.
            for (var i = 0; i < 20; i++)
            {
                Thread.Sleep(5);
                client.Loop.Step(0.02);
            }

            Assert.Equal(["auth"], _server.Names());
        }

        var isKept = false;
        _server.Script = request =>
        {
            // Reads the file afresh when the command arrives. The settings in memory would contain
            // the command even if it had never been written.
            isKept = new PersistentSettings(file).FindKeys(CommandsCache.CachedCommands).Count > 0;
            return ScriptedServer.Reply(request);
        };
        client.Until(() => !client.Cache.HasCachedCommand());
        Assert.True(isKept);
        // The cache has just removed the command, and that change may still have to be written. It
        // must be finished before the folder goes.
        settings.Flush();
        folder.Delete(recursive: true);
    }

    /// <summary>
    /// Each case has the time limit for HTTP requests, in milliseconds. It is 0 if the server's answer to the login
    /// doesn't contain it.
    /// </summary>
    [Theory]
    [InlineData(500)]
    [InlineData(0)]
    public void The_game_tries_polling_after_tcp_has_failed(int milliseconds)
    {
        var session = _server.Session;
        session.Esrv!.Port = 1;
        var limits = session.Esrv.ConnectionSettings;
        // Two attempts for each transport: TCP fails with 0 and 1 attempts used, and then polling
        // starts at 0.
        limits.TransportConnectionsLimit = 2;
        limits.HttpConnectionTimeout = limits.HttpListenTimeout = limits.HttpSendTimeout = milliseconds;
        _client.Connect(session);

        // A thread of the last attempt may still be writing to the log, so the log must be locked.
        string[] log;
        lock (_log)
        {
            log = [.. _log];
        }

        // Compares only the part of each line after "with ", which is five characters long.
        Assert.Equal(
            ["SocketAmf. Attempts used: 0", "SocketAmf. Attempts used: 1", "HttpAmf. Attempts used: 0"],
            log.Where(l => l.Contains("Creating a new")).Select(l => l[(l.IndexOf("with ") + 5)..]));
    }

    [Fact]
    public void The_game_connects_even_if_the_server_sends_no_connection_settings()
    {
        var session = _server.Session;
        // Empty settings must not be taken as "no attempts" or "no time".
        session.Esrv!.ConnectionSettings = new ConnectionSettings();
        Assert.NotNull(_client.Connect(session).Reply);
        _client.Ask(new TestCommand("a"));
    }

    [Fact]
    public void A_developers_port_setting_replaces_the_servers_port()
    {
        var session = _server.Session;
        // The working port is now only in the settings, and the session gets a dead one. The login
        // can succeed only if the setting wins.
        _client.Settings.SetInt(EsrvConnection.FakeSocketPortPref, (int)session.Esrv!.Port);
        session.Esrv.Port = 1;
        Assert.NotNull(_client.Connect(session).Reply);
    }

    /// <summary>
    /// Runs a fixed number of frames, for checks that something does not happen. Each frame gives
    /// the server about 5 milliseconds of real time and advances the game by 20, so 30 frames are
    /// 0.6 seconds for the game.
    /// </summary>
    private void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            Thread.Sleep(5);
            _client.Loop.Step(0.02);
        }
    }

    private sealed class TestClock(Func<long> getSeconds) : TimeProvider
    {
        /// <summary>
        /// One tick is one second, so a step from 0 to 1 uses up the whole second that SendRest is
        /// given.
        /// </summary>
        public override long TimestampFrequency => 1;

        public override long GetTimestamp() => getSeconds();
    }
}
