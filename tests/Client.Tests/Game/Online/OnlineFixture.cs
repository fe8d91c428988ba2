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
    private readonly long _begin = DateTime.UtcNow.Ticks;
    private readonly List<PlayerProcess> _players = [];

    /// <param name="searchTime">After which bots take the seats for which nobody came.</param>
    /// <param name="speed">
    /// Of the games' time. That a process is gone shows after ten seconds of the real one; and a player who waits ten of the
    /// game's for his opponent fights a bot, though on a busy machine two games may need longer to start.
    /// </param>
    protected OnlineFixture(TimeSpan searchTime, double speed = 3)
    {
        Speed = speed;
        Server = new EmbeddedServer(new ServerOptions
        {
            ContentFolder = Path.Combine(System.AppContext.BaseDirectory, "content"), Clock = new FastClock(speed, _begin), SearchTime = searchTime,
        });
    }

    protected double Speed { get; }

    protected EmbeddedServer Server { get; }

    public void Dispose()
    {
        _players.ForEach(static player => player.Dispose());
        Server.Dispose();
        Directory.Delete(_folder, recursive: true);
        if (TestContext.Current.TestState?.Result == TestResult.Failed || Environment.GetEnvironmentVariable("KESH_SHOW") != null)
        {
            Console.Error.WriteLine(Describe());
        }

        GC.SuppressFinalize(this);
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

    protected string Describe() => string.Join("\n\n", _players.Select(static player => string.Join('\n', player.Lines)));

    /// <param name="name">Of the folder with his files.</param>
    /// <param name="roomPort">A relay before the rooms; 0 for none.</param>
    /// <param name="endsAtIntro">If he is a master, his game breaks off there.</param>
    protected PlayerProcess Start(string name, int roomPort = 0, bool endsAtIntro = false)
    {
        var player = new PlayerProcess(new PlayerOrders(
            Server.AuthUrl, Directory.CreateDirectory(Path.Combine(_folder, name)).FullName, Speed, _begin, roomPort, endsAtIntro));
        _players.Add(player);
        return player;
    }

    /// <summary>Co-op fights of all of them, at home until now.</summary>
    protected List<PlayerProcess> StartFight(IEnumerable<string> names, bool endsAtIntro = false)
    {
        var players = names.Select(name => Start(name, endsAtIntro: endsAtIntro)).ToList();
        players.ForEach(static player => player.WaitFor("home"));
        players.ForEach(static player => player.Fight(FightMode.Coop));
        return players;
    }
}
