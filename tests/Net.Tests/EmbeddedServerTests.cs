/*
 * Runs a real EmbeddedServer on a temporary folder and plays against it with a GameClient. A test
 * logs in at AuthUrl, gets a Session with the addresses of the game connection, changes those
 * addresses if it wants a broken route, and then connects and sends commands. Frames run only
 * while the client waits, so game and server meet at the points a test chooses. To restart the
 * server, a test disposes _server and calls Start again, which opens the same data file.
 */
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Net;

/// <summary>Tests the game's connection and the embedded server together, over real sockets.</summary>
public sealed class EmbeddedServerTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly GameClient _client = new();
    private EmbeddedServer _server;

    public EmbeddedServerTests()
    {
        new Amf { ["templates"] = Amf.NewArray() }.Save(Path.Combine(_folder, "config_en.amf"));
        _server = Start();
    }

    public void Dispose()
    {
        // The client goes first and the folder last, because the folder holds the data file that
        // the running server keeps in use.
        _client.Dispose();
        _server.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void A_player_can_log_in_and_download_content_and_finds_saved_values_after_a_restart()
    {
        var session = _client.LogIn(_server.AuthUrl);
        Assert.NotEmpty(_client.Download(session.Content!.ContentUrl + session.Content.ConfigUrl!));

        // The loader reads the player's state as soon as the login is confirmed. So the confirmation must contain the
        // state.
        var known = 0;
        Assert.NotNull(_client.Connect(session, onLogin: () => known = _client.UserInfo.Count).Reply);
        // The count was taken inside the handler of the login's reply, so 1 shows that the state
        // had arrived before that handler ran.
        Assert.Equal(1, known);
        Assert.Equal(session.Uid, _client.UserInfo[0].GetLong("uid"));
        _client.Ask(new TestCommand("setValue", "kept"));
        // Ask throws if the reply is an error, so this line also checks that an unknown command
        // gets an ordinary reply.
        _client.Ask(new TestCommand("noSuchCommand"));

        _server.Dispose();
        _server = Start();
        Assert.NotNull(_client.Connect(_client.LogIn(_server.AuthUrl)).Reply);
        // The list still holds the states from before the restart. Only its last entry comes from
        // the new server.
        Assert.Equal("kept", _client.UserInfo[^1]["values"].GetString("kept"));
    }

    [Fact]
    public void A_second_server_refuses_a_data_file_in_use_and_gives_the_address_of_the_first()
    {
        var url = Assert.Throws<DataInUseException>(Start).AuthUrl!;
        Assert.Equal(_server.AuthUrl, url);
        Assert.NotNull(_client.Connect(_client.LogIn(url)).Reply);
        // Start would throw again if the first server kept the data file after Dispose.
        _server.Dispose();
        _server = Start();
    }

    [Fact]
    public void The_game_falls_back_to_polling_if_tcp_is_refused()
    {
        var session = _client.LogIn(_server.AuthUrl);
        // The HTTP address in the session stays valid, so only the TCP route is broken.
        session.Esrv!.Port = 1;
        Assert.Null(_client.Connect(session).Error);
        _client.Ask(new TestCommand("setValue", "a"));
        // Numbers count from the login: auth is 0, setValue 1 and fp 2. The failed TCP attempts
        // have used up none.
        Assert.Equal("fp;2", _client.Ask(new TestCommand("fp")).GetString("sq"));
    }

    [Fact]
    public void A_login_with_the_wrong_key_is_refused()
    {
        var session = _client.LogIn(_server.AuthUrl);
        session.Esrv!.Key = new string('0', 32);
        Assert.Equal("response: false", _client.Connect(session).Error);
        Assert.Empty(_client.UserInfo);
    }

    /// <summary>
    /// Over HTTP, the server may still hold a request of the lost connection when the game reconnects.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void No_command_is_lost_or_repeated_if_the_connection_breaks_before_the_reply(bool overHttp)
    {
        var session = _client.LogIn(_server.AuthUrl);
        // The relay stands in front of the route under test. In the HTTP case, TCP gets port 1 and
        // fails, which leads the game to the relay's HTTP address.
        using var relay = new Relay(overHttp ? session.Esrv!.Http!.Port : (int)session.Esrv!.Port);
        session.Esrv.Port = overHttp ? 1 : relay.Port;
        session.Esrv.Http = new Uri($"http://127.0.0.1:{relay.Port}/lp");
        session.Esrv.ConnectionSettings.ReconnectCooldown = 0.05;
        session.Esrv.ConnectionSettings.ReconnectAttempts = 100;
        Assert.Null(_client.Connect(session).Error);
        var found = 0;
        using var subscription = Streams.Subscribe<Amf>(SyncEvent.MatchingDuelSuccess, _ => found++);
        for (var times = 1; times <= 5; times++)
        {
            // Without this, the last entry checked below could be a state from an earlier round.
            _client.UserInfo.Clear();
            var answers = 0;
            relay.IsDeaf = true;
            new TestCommand("matchingStart") { OnSuccess = _ => answers++ }.Send();
            new TestCommand("appRateShow") { OnSuccess = _ => answers++ }.Send();
            _client.Until(() => relay.Lost > 0);
            // If the count stayed above 0, the wait in the next round would end before anything
            // had been lost.
            relay.Lost = 0;
            relay.Cut();
            _client.Until(() => answers == 2);
            _client.Ask(new TestCommand("fp"));
            // One match per round: a repeated command would make this count too high, a lost one
            // too low.
            Assert.Equal(times, found);
            Assert.Equal(times, _client.UserInfo[^1].GetInt("appRateShown"));

            // Over HTTP, the game waits for 0.1 seconds after each message before it asks for the next one. Give that
            // request time to arrive.
            var quiet = _client.Loop.Waits.RealSeconds(0.3);
            _client.Until(() => quiet.IsCompleted);
            relay.Cut();
            _client.Ask(new TestCommand("fp"));
        }
    }

    /// <summary>
    /// The game is stopped before it learns that the server has booked its results. After the next start, it sends them
    /// again.
    /// </summary>
    [Fact]
    public void Results_that_the_game_sends_again_after_a_restart_are_booked_once()
    {
        // These settings act as the disk that the clients of all three runs share, so unsent
        // results pass from one run to the next.
        var disk = _client.Settings;
        _client.Dispose();
        for (var run = 1; run <= 3; run++)
        {
            using var client = new GameClient(disk);
            var session = client.LogIn(_server.AuthUrl);
            using var relay = new Relay((int)session.Esrv!.Port);
            session.Esrv.Port = relay.Port;
            client.Connect(session);
            // Each run books two fights: the count is 0 before run 1, 2 before run 2 and 4 before
            // run 3.
            Assert.Equal((run - 1) * 2, client.UserInfo[^1].GetInt("fightsCount"));
            if (run > 1)
            {
                var resent = client.Cache.SendCommands();
                client.Until(() => resent.IsCompleted);
                Assert.Equal((run - 1) * 2, client.UserInfo[^1].GetInt("fightsCount"));
            }

            for (var fight = 1; fight <= 2; fight++)
            {
                var result = new CachedTestCommand($"run {run}, fight {fight}");
                if (fight == 1)
                {
                    // The reply removes the first result from the cache. Adding it again leaves
                    // the state of a game that stopped before the removal was saved.
                    client.Ask(result);
                    client.Cache.Add(result);
                    continue;
                }

                // The second result stays in the cache because its reply never gets past the
                // relay.
                relay.IsDeaf = true;
                result.Send();
                client.Until(() => relay.Lost > 0);
            }

            _server.Dispose();
            _server = Start();
        }
    }

    /// <summary>
    /// The paths are the same in each call. This lets a restarted server find the players again,
    /// and makes a second server collide with a running one.
    /// </summary>
    private EmbeddedServer Start() => new(new ServerOptions
    {
        ContentFolder = _folder,
        DataFile = Path.Combine(_folder, "players.db"),
        LoneSearchTime = TimeSpan.Zero,
        AnswerTime = TimeSpan.FromMinutes(2),
    });
}
