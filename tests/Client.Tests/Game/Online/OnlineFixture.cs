using Kesh.Content;
using Kesh.Server;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Runs several whole games at one server, each in its own process.</summary>
public abstract class OnlineFixture : IDisposable
{
    /// <summary>Maximum time that a whole co-op battle may take, in real seconds.</summary>
    private const double Patience = 240;

    protected static readonly string[] Names = ["anna", "ben", "carla", "dan"];

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-online").FullName;
    private readonly string _content;
    private readonly SharedClock _clock;
    private readonly Conductor _conductor;
    private readonly ServerOptions _options;
    private volatile PlayerProcess[] _players = [];

    /// <param name="searchTime">Longest time to wait for other players before bots take the free seats.</param>
    /// <param name="speed">
    /// How many times faster than real time the games run. Even so, the rooms' server takes ten real seconds to notice
    /// that a process is gone, unless the test changes the setting "disconnectTimeout".
    /// </param>
    /// <param name="rules">Battle settings that this test changes, with their new values.</param>
    protected OnlineFixture(TimeSpan searchTime, double speed = 3, params (string Setting, int Value)[] rules)
    {
        Speed = speed;
        _content = FolderOf("content");
        ChangedContent.Write(_content, rules);
        _clock = new SharedClock(FolderOf("clock"));
        _conductor = new Conductor(
            _clock, speed, () => _players.Where(static player => !player.HasExited && !player.IsAsleep).Select(static player => player.Number));
        _options = new ServerOptions
        {
            ContentFolder = _content, Clock = _clock, SearchTime = searchTime, LoneSearchTime = TimeSpan.Zero, DataFile = Path.Combine(_folder, "server.db"),
            AnswerTime = TimeSpan.FromMinutes(2),
        };
        Server = new EmbeddedServer(_options);
    }

    protected double Speed { get; }

    protected EmbeddedServer Server { get; private set; }

    public void Dispose()
    {
        _conductor.Dispose();
        Array.ForEach(_players, static player => player.Dispose());
        Server.Dispose();
        _clock.Dispose();
        Directory.Delete(_folder, recursive: true);
        if (TestContext.Current.TestState?.Result == TestResult.Failed || Environment.GetEnvironmentVariable("KESH_SHOW") != null)
        {
            Console.Error.WriteLine(Describe());
        }

        GC.SuppressFinalize(this);
    }

    /// <summary>Stops the server and starts it again at the same address after a number of real seconds.</summary>
    protected void RestartServer(double seconds)
    {
        var port = new Uri(Server.WebAddress).Port;
        Server.Dispose();
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        Server = new EmbeddedServer(_options with { WebPort = port });
    }

    protected static void AssertNoErrors(IEnumerable<PlayerProcess> players) => Assert.DoesNotContain(
        players.SelectMany(static player => player.Lines), static line => line.StartsWith("error", StringComparison.Ordinal));

    /// <summary>Waits until all players have a result and are home again. Fails if the results differ.</summary>
    protected string WaitForSameResult(List<PlayerProcess> players)
    {
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, Patience));
        Assert.True(results.Distinct().Count() == 1, Describe());
        players.ForEach(static player => player.WaitFor("home", 2));
        AssertNoErrors(players);
        return results[0];
    }

    protected string Describe() => string.Join('\n', _players.Select(static player => player.Report));

    /// <param name="name">Name of the folder with the player's files.</param>
    /// <param name="roomPort">Port of a relay in front of the rooms' server; 0 to connect without a relay.</param>
    /// <param name="crash">Moment at which the player's game fails on purpose.</param>
    /// <param name="keepsRounds">
    /// Whether the game, when it is the master, starts new rounds only for its own player.
    /// </param>
    protected PlayerProcess Start(string name, int roomPort = 0, Crash crash = Crash.None, bool keepsRounds = false)
    {
        var player = new PlayerProcess(new PlayerOrders(
            Server.AuthUrl, Directory.CreateDirectory(FolderOf(name)).FullName, _content, FolderOf("clock"), _players.Length, roomPort, crash, keepsRounds));
        _players = [.. _players, player];
        return player;
    }

    /// <summary>Returns the path of a folder or file that belongs to this test, such as a player's folder.</summary>
    protected string FolderOf(string name) => Path.Combine(_folder, name);

    /// <summary>
    /// Starts a duel between two players who are at home, and waits until both are in its room. Returns the master
    /// first.
    /// </summary>
    protected static (PlayerProcess Master, PlayerProcess Other) Meet(PlayerProcess one, PlayerProcess other)
    {
        var (created, joined, joinedToo) = (one.Count("room OnCreatedRoom"), one.Count("room OnJoinedRoom"), other.Count("room OnJoinedRoom"));
        one.Fight();
        other.Fight();
        one.WaitFor("room OnJoinedRoom", joined + 1);
        other.WaitFor("room OnJoinedRoom", joinedToo + 1);
        return one.Count("room OnCreatedRoom") > created ? (one, other) : (other, one);
    }

    /// <summary>Starts a game for each name. When all are at home, they search for a co-op battle.</summary>
    protected List<PlayerProcess> StartFight(IEnumerable<string> names, Crash crash = Crash.None)
    {
        var players = names.Select(name => Start(name, crash: crash)).ToList();
        players.ForEach(static player => player.WaitFor("home"));
        players.ForEach(static player => player.Fight(FightMode.Coop));
        return players;
    }
}
