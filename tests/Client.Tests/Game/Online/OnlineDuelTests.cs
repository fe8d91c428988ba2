using Kesh.Server;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Two whole games in processes of their own, one server, and a relay between one of them and the rooms.</summary>
public sealed class OnlineDuelTests : IDisposable
{
    private const double Speed = 3;

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-online").FullName;
    private readonly FastClock _clock;
    private readonly long _begin = DateTime.UtcNow.Ticks;
    private readonly EmbeddedServer _server;
    private readonly List<PlayerProcess> _players = [];

    public OnlineDuelTests()
    {
        _clock = new FastClock(Speed, _begin);
        _server = new EmbeddedServer(new ServerOptions
        {
            ContentFolder = Path.Combine(System.AppContext.BaseDirectory, "content"), Clock = _clock, SearchTime = TimeSpan.FromHours(1),
        });
    }

    public void Dispose()
    {
        _players.ForEach(static player => player.Dispose());
        _server.Dispose();
        Directory.Delete(_folder, recursive: true);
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

    private string Describe() => string.Join("\n\n", _players.Select(static player => string.Join('\n', player.Lines)));

    private PlayerProcess Start(string name, int roomPort = 0)
    {
        var player = new PlayerProcess(new PlayerOrders(
            _server.AuthUrl, Directory.CreateDirectory(Path.Combine(_folder, name)).FullName, Speed, _begin, roomPort));
        _players.Add(player);
        return player;
    }
}
