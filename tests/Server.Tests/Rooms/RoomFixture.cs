using System.Net;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using Kesh.Testing;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>
/// Starts a rooms' server and connects games to it. The network is simulated, and everything runs on the test's thread,
/// step by step. So the results don't depend on how busy the machine is.
/// </summary>
public abstract class RoomFixture : IDisposable
{
    protected const string RoomName = "duel";

    /// <summary>Time after which a silent connection counts as lost, in milliseconds.</summary>
    protected const int Timeout = 600_000;

    /// <summary>Maximum error of a game's estimate of the room's clock, in milliseconds.</summary>
    protected const int ClockError = 20;

    /// <summary>Maximum number of steps in one wait.</summary>
    private const int MaxSteps = 60_000;

    private readonly int _timeout;
    private readonly bool _isReal;
    private readonly RoomNetwork _network;
    private readonly List<RoomGame> _games = [];

    protected FrameLoop Loop { get; } = new();

    protected CapturedLog Log { get; } = new();

    /// <summary>
    /// Number of steps so far. In each step, all games run one frame. A step of the simulated network takes a
    /// millisecond.
    /// </summary>
    protected int Steps { get; private set; }

    protected SimulatedNetwork Network { get; } = new();

    /// <summary>The line of the games that ask for it. The others have good lines.</summary>
    protected SimulatedLine BadLine { get; }

    internal RoomGuests Guests { get; }

    internal RoomServer Server { get; }

    /// <param name="timeout">Time after which a silent connection counts as lost, in milliseconds.</param>
    /// <param name="isReal">
    /// Whether to use the real network with its threads. The clock stands still then, because tests must not depend on
    /// when something happens.
    /// </param>
    protected RoomFixture(int timeout = Timeout, bool isReal = false)
    {
        (_timeout, _isReal) = (timeout, isReal);
        BadLine = new SimulatedLine(Network, new Random(1));
        _network = isReal ? new PatientNetwork(Network.Clock) : new LineNetwork(new SimulatedLine(Network, new Random(1)));
        Guests = new RoomGuests(Network.Clock);
        Server = new RoomServer(IPAddress.Loopback, Guests, timeout, Network.Clock, network: _network);
        Guests.Invite(RoomName, 1001, 1002, 1003);
    }

    public virtual void Dispose()
    {
        _games.ForEach(static game => game.Client.Dispose());
        Server.Dispose();
        Network.Dispose();
        Log.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <param name="isOnBadLine">Whether the game uses <see cref="BadLine"/>.</param>
    internal RoomGame Connect(
        long uid, Action<NetworkRoomClient>? prepare = null, int? port = null, string? key = null, bool isOnBadLine = false)
    {
        var door = new RoomDoor("127.0.0.1", port ?? Server.Port, uid, key ?? Guests.Issue(uid));
        var game = new RoomGame(new NetworkRoomClient(Loop, () => door, Network.Clock, isOnBadLine ? new LineNetwork(BadLine) : _network));
        game.Client.AppId = "kesh";
        game.Client.DisconnectTimeout = _timeout;
        prepare?.Invoke(game.Client);
        _games.Add(game);
        game.Client.Connect("us");
        return game;
    }

    /// <summary>Connects a game and lets it enter the room. Waits until it is a member.</summary>
    internal RoomGame Enter(long uid, int maxPlayers = 2, int? port = null, bool isOnBadLine = false)
    {
        var game = Connect(uid, port: port, isOnBadLine: isOnBadLine);
        Until(() => game.Heard.Contains("ready"));
        game.Client.JoinOrCreateRoom(RoomName, new RoomOptions(maxPlayers));
        Until(() => game.Client.InRoom);
        return game;
    }

    /// <summary>Returns a request of player 1003 to connect with this key.</summary>
    protected static NetDataWriter WriteHello(string key)
    {
        var hello = new NetDataWriter();
        hello.Put(RoomProtocol.Version);
        hello.Put("kesh");
        hello.Put("");
        hello.Put(1003L);
        hello.Put(key);
        hello.Put("hostile");
        return hello;
    }

    /// <summary>Opens a connection that doesn't behave like a game's.</summary>
    internal NetManager Open(INetEventListener listener)
    {
        var end = _network.Create(listener);
        end.DisconnectTimeout = _timeout;
        _network.Start(end, IPAddress.Loopback, 0);
        return end;
    }

    /// <summary>
    /// Sends messages from one game to the other until the condition holds, but at least 50. Checks that none of them
    /// is delayed.
    /// </summary>
    internal void TalkUndisturbed(RoomGame one, RoomGame other, Func<bool> isEnough)
    {
        for (var i = 0; !isEnough() || i < 50; i++)
        {
            other.Take();
            var sent = Steps;
            one.Client.Raise(150, i, NetworkUtils.OptionsSlaves);
            Until(() => other.Heard.Count > 0);
            Assert.InRange(Steps - sent, 0, 1000 / 60);
            Assert.True(i < 5000);

            // Waits a little, because the server disconnects a game that sends too many messages.
            StepSeconds(0.005);
        }
    }

    /// <summary>Checks that both games have nearly the same estimate of the room's clock.</summary>
    internal static void AssertSameTime(RoomGame one, RoomGame other) =>
        Assert.InRange(other.Client.ServerTimestamp - one.Client.ServerTimestamp, -ClockError, ClockError);

    protected void Until(Func<bool> condition)
    {
        for (var end = Steps + MaxSteps; !condition();)
        {
            Assert.True(Steps < end, $"Waited in vain. {string.Join(" | ", _games.Select(static game => string.Join(", ", game.Heard)))}");
            Step();
        }
    }

    protected void StepSeconds(double seconds)
    {
        for (var end = Steps + (int)(seconds * 1000); Steps < end;)
        {
            Step();
        }
    }

    /// <summary>Lets time pass for the network and the server, while all games stand still.</summary>
    protected void Freeze(double seconds)
    {
        for (var left = (int)(seconds * 1000); left > 0; left--)
        {
            Network.Step();
        }
    }

    protected void Step()
    {
        Steps++;
        if (_isReal)
        {
            Thread.Sleep(1);
        }
        else
        {
            Freeze(0.001);
        }

        Loop.Step(0.001);
    }

    /// <summary>The real network, but with another clock for its time-outs.</summary>
    private sealed class PatientNetwork(TimeProvider clock) : RoomNetwork
    {
        public override TimeProvider Clock => clock;
    }
}
