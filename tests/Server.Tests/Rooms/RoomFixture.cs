using System.Diagnostics;
using System.Net;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Server.Rooms;

/// <summary>A room service and games that really connect to it. One loop steps all of them.</summary>
public abstract class RoomFixture : IDisposable
{
    protected const string RoomName = "duel";
    protected const int Timeout = 3000;

    private readonly List<RoomGame> _games = [];

    protected FrameLoop Loop { get; } = new();

    protected CapturedLog Log { get; } = new();

    /// <summary>How often the games had their turn so far.</summary>
    protected int Steps { get; private set; }

    internal RoomGuests Guests { get; } = new(TimeProvider.System);

    internal RoomServer Server { get; }

    protected RoomFixture()
    {
        Server = new RoomServer(IPAddress.Loopback, Guests, Timeout, TimeProvider.System);
        Guests.Invite(RoomName, 1001, 1002, 1003);
    }

    public virtual void Dispose()
    {
        _games.ForEach(static game => game.Client.Dispose());
        Server.Dispose();
        Log.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }

    internal RoomGame Connect(long uid, Action<NetworkRoomClient>? prepare = null, int? port = null, string? key = null)
    {
        var door = new RoomDoor("127.0.0.1", port ?? Server.Port, uid, key ?? Guests.Issue(uid));
        var game = new RoomGame(new NetworkRoomClient(Loop, () => door, TimeProvider.System));
        game.Client.AppId = "kesh";
        game.Client.DisconnectTimeout = Timeout;
        prepare?.Invoke(game.Client);
        _games.Add(game);
        game.Client.Connect("us");
        return game;
    }

    /// <summary>In the room, as the last of its members.</summary>
    internal RoomGame Enter(long uid, int maxPlayers = 2, int? port = null)
    {
        var game = Connect(uid, port: port);
        Until(() => game.Heard.Contains("ready"));
        game.Client.JoinOrCreateRoom(RoomName, new RoomOptions(maxPlayers));
        Until(() => game.Client.InRoom);
        return game;
    }

    protected void Until(Func<bool> condition, double seconds = 10)
    {
        var wait = Stopwatch.StartNew();
        while (!condition())
        {
            Assert.True(wait.Elapsed.TotalSeconds < seconds, $"Waited in vain. {string.Join(" | ", _games.Select(static game => string.Join(", ", game.Heard)))}");
            Step();
        }
    }

    /// <summary>Real time, since the network takes some.</summary>
    protected void StepSeconds(double seconds)
    {
        for (var wait = Stopwatch.StartNew(); wait.Elapsed.TotalSeconds < seconds;)
        {
            Step();
        }
    }

    private void Step()
    {
        Steps++;
        Thread.Sleep(1);
        Loop.Step(0.001);
    }
}
