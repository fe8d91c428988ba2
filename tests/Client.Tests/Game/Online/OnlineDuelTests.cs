using Kesh.Content;
using Kesh.Server;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Two whole games in processes of their own, one server, and a relay between one of them and the rooms.</summary>
public sealed class OnlineDuelTests : IDisposable
{
    /// <summary>
    /// A player waits ten seconds for his opponent in the room, and then fights a bot. The faster the clock, the less of that is
    /// left to two games that start on a busy machine.
    /// </summary>
    private const double Speed = 3;

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-online").FullName;
    private readonly FastClock _clock;
    private readonly long _begin = DateTime.UtcNow.Ticks;
    private EmbeddedServer _server;
    private readonly List<PlayerProcess> _players = [];

    public OnlineDuelTests()
    {
        _clock = new FastClock(Speed, _begin);
        _server = StartServer(TimeSpan.FromHours(1));
    }

    public void Dispose()
    {
        _players.ForEach(static player => player.Dispose());
        _server.Dispose();
        Directory.Delete(_folder, recursive: true);
        if (TestContext.Current.TestState?.Result == TestResult.Failed || Environment.GetEnvironmentVariable("KESH_SHOW") != null)
        {
            Console.Error.WriteLine(Describe());
        }
    }

    [Fact(Explicit = true)]
    public void Two_players_find_each_other_and_agree_on_every_round()
    {
        using var relay = new UdpRelay(_server.RoomPort) { Delay = (int)(100 / Speed), Loss = 2 };
        var (anna, ben) = (Start("anna"), Start("ben", relay.Port));
        anna.WaitFor("home");
        ben.WaitFor("home");
        anna.Fight();
        ben.Fight();
        var results = (anna.WaitFor("result"), ben.WaitFor("result"));
        Assert.True(results.Item1 == results.Item2, Describe());
        anna.WaitFor("home", 2);
        ben.WaitFor("home", 2);
        Assert.DoesNotContain(anna.Lines.Concat(ben.Lines), static line => line.StartsWith("error", StringComparison.Ordinal));
    }

    /// <summary>Whoever of the two is the master.</summary>
    [Theory(Explicit = true)]
    [InlineData("preparation 0", true)]
    [InlineData("preparation 1", false)]
    [InlineData("fight", true)]
    [InlineData("fight", false)]
    [InlineData("end", true)]
    [InlineData("end", false)]
    [InlineData("result", true)]
    public void Who_stays_plays_on_with_a_bot_and_gets_his_result(string moment, bool isMasterKilled)
    {
        var (anna, ben) = (Start("anna"), Start("ben"));
        anna.WaitFor("home");
        ben.WaitFor("home");
        anna.Fight();
        ben.Fight();
        anna.WaitFor("room OnJoinedRoom");
        ben.WaitFor("room OnJoinedRoom");
        var isAnnaMaster = anna.Lines.Any(static line => line.StartsWith("room OnCreatedRoom", StringComparison.Ordinal));
        var (killed, survivor) = isAnnaMaster == isMasterKilled ? (anna, ben) : (ben, anna);
        killed.WaitFor(moment);
        killed.Kill();
        survivor.WaitFor("result");
        var home = survivor.WaitFor("home", 2);
        Assert.True(home.EndsWith(" 1", StringComparison.Ordinal), home);
        Assert.DoesNotContain(survivor.Lines, static line => line.StartsWith("error", StringComparison.Ordinal));
    }

    [Fact(Explicit = true)]
    public void Partners_of_a_co_op_fight_agree_on_every_round()
    {
        _server.Dispose();
        _server = StartServer(TimeSpan.FromSeconds(10));
        List<PlayerProcess> players = [Start("anna"), Start("ben")];
        players.ForEach(static player => player.WaitFor("home"));
        players.ForEach(static player => player.Fight(FightMode.Coop));
        var results = players.ConvertAll(static player => player.WaitFor("result", 1, 180));
        Assert.True(results.Distinct().Count() == 1, Describe());
        players.ForEach(static player => player.WaitFor("home", 2));
        Assert.DoesNotContain(players.SelectMany(static player => player.Lines), static line => line.StartsWith("error", StringComparison.Ordinal));
    }

    private string Describe() => string.Join("\n\n", _players.Select(static player => string.Join('\n', player.Lines)));

    private EmbeddedServer StartServer(TimeSpan searchTime) => new(new ServerOptions
    {
        ContentFolder = Path.Combine(System.AppContext.BaseDirectory, "content"), Clock = _clock, SearchTime = searchTime,
    });

    private PlayerProcess Start(string name, int roomPort = 0)
    {
        var player = new PlayerProcess(new PlayerOrders(
            _server.AuthUrl, Directory.CreateDirectory(Path.Combine(_folder, name)).FullName, Speed, _begin, roomPort));
        _players.Add(player);
        return player;
    }
}
