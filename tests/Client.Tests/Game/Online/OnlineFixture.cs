using Kesh.Content;
using Kesh.Server;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Whole games in processes of their own, at one server.</summary>
public abstract class OnlineFixture : IDisposable
{
    /// <summary>Real seconds that a whole co-op fight may take.</summary>
    private const double Patience = 240;

    protected static readonly string[] Names = ["anna", "ben", "carla", "dan"];

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-online").FullName;
    private readonly string _content;
    private readonly SharedClock _clock;
    private readonly Conductor _conductor;
    private readonly ServerOptions _options;
    private volatile PlayerProcess[] _players = [];

    /// <param name="searchTime">After which bots take the seats for which nobody came.</param>
    /// <param name="speed">
    /// Of the games' time. That a process is gone shows after ten seconds of the real one.
    /// </param>
    /// <param name="rules">Settings of fights that are to be others than players have.</param>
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

    /// <summary>It stops, and is back at the same address after so many real seconds.</summary>
    protected void RestartServer(double seconds)
    {
        var port = new Uri(Server.WebAddress).Port;
        Server.Dispose();
        Thread.Sleep(TimeSpan.FromSeconds(seconds));
        Server = new EmbeddedServer(_options with { WebPort = port });
    }

    protected static void AssertNoErrors(IEnumerable<PlayerProcess> players) => Assert.DoesNotContain(
        players.SelectMany(static player => player.Lines), static line => line.StartsWith("error", StringComparison.Ordinal));

    /// <summary>All must come home from the same fight.</summary>
    protected string WaitForSameResult(List<PlayerProcess> players)
    {
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, Patience));
        Assert.True(results.Distinct().Count() == 1, Describe());
        players.ForEach(static player => player.WaitFor("home", 2));
        AssertNoErrors(players);
        return results[0];
    }

    protected string Describe() => string.Join('\n', _players.Select(static player => player.Report));

    /// <param name="name">Of the folder with his files.</param>
    /// <param name="roomPort">A relay before the rooms; 0 for none.</param>
    /// <param name="crash">Where his game breaks off by itself.</param>
    /// <param name="keepsRounds">See <see cref="PlayerOrders"/>.</param>
    protected PlayerProcess Start(string name, int roomPort = 0, Crash crash = Crash.None, bool keepsRounds = false)
    {
        var player = new PlayerProcess(new PlayerOrders(
            Server.AuthUrl, Directory.CreateDirectory(FolderOf(name)).FullName, _content, FolderOf("clock"), _players.Length, roomPort, crash, keepsRounds));
        _players = [.. _players, player];
        return player;
    }

    /// <summary>Where the player's files are.</summary>
    protected string FolderOf(string name) => Path.Combine(_folder, name);

    /// <summary>A duel of two who are at home. Both are in its room; the first one is its master.</summary>
    protected static (PlayerProcess Master, PlayerProcess Other) Meet(PlayerProcess one, PlayerProcess other)
    {
        var (created, joined, joinedToo) = (one.Count("room OnCreatedRoom"), one.Count("room OnJoinedRoom"), other.Count("room OnJoinedRoom"));
        one.Fight();
        other.Fight();
        one.WaitFor("room OnJoinedRoom", joined + 1);
        other.WaitFor("room OnJoinedRoom", joinedToo + 1);
        return one.Count("room OnCreatedRoom") > created ? (one, other) : (other, one);
    }

    /// <summary>Co-op fights of all of them, at home until now.</summary>
    protected List<PlayerProcess> StartFight(IEnumerable<string> names, Crash crash = Crash.None)
    {
        var players = names.Select(name => Start(name, crash: crash)).ToList();
        players.ForEach(static player => player.WaitFor("home"));
        players.ForEach(static player => player.Fight(FightMode.Coop));
        return players;
    }
}
