using System.Diagnostics;
using System.Net;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using Kesh.Testing;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>
/// Starts a rooms' server and connects games to it over the network. All games run on the test's thread, step by step.
/// </summary>
public abstract class RoomFixture : IDisposable
{
    protected const string RoomName = "duel";

    /// <summary>
    /// Time after which a silent connection counts as lost, in milliseconds. It is long enough for a machine that is
    /// busy or pauses for a while.
    /// </summary>
    protected const int Timeout = 600_000;

    /// <summary>Maximum error of a game's estimate of the room's clock, in milliseconds.</summary>
    protected const int ClockError = 100;

    /// <summary>
    /// Maximum number of steps in one wait. A step takes at least a millisecond. If the machine pauses, no steps are
    /// counted.
    /// </summary>
    private const int MaxSteps = 60_000;

    private readonly int _timeout;
    private readonly List<RoomGame> _games = [];
    private TimeSpan _longestStep;
    private long _lastStep;

    protected FrameLoop Loop { get; } = new();

    protected CapturedLog Log { get; } = new();

    /// <summary>Number of steps so far. In each step, all games run one frame.</summary>
    protected int Steps { get; private set; }

    /// <summary>Longest time between two steps. Includes the time since the last step.</summary>
    protected TimeSpan LongestStep => SinceLastStep > _longestStep ? SinceLastStep : _longestStep;

    internal RoomGuests Guests { get; } = new(TimeProvider.System);

    internal RoomServer Server { get; }

    private TimeSpan SinceLastStep => _lastStep == 0 ? TimeSpan.Zero : Stopwatch.GetElapsedTime(_lastStep);

    /// <param name="timeout">Time after which a silent connection counts as lost, in milliseconds.</param>
    protected RoomFixture(int timeout = Timeout)
    {
        _timeout = timeout;
        Server = new RoomServer(IPAddress.Loopback, Guests, timeout, TimeProvider.System);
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
        game.Client.DisconnectTimeout = _timeout;
        prepare?.Invoke(game.Client);
        _games.Add(game);
        game.Client.Connect("us");
        return game;
    }

    /// <summary>Connects a game and lets it enter the room. Waits until it is a member.</summary>
    internal RoomGame Enter(long uid, int maxPlayers = 2, int? port = null)
    {
        var game = Connect(uid, port: port);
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

    /// <summary>
    /// Sends messages from one game to the other until the condition holds, but at least 50. Checks that none of them
    /// is delayed for long.
    /// </summary>
    internal void TalkUndisturbed(RoomGame one, RoomGame other, Func<bool> isEnough)
    {
        List<int> delays = [];
        for (var i = 0; !isEnough() || i < 50; i++)
        {
            other.Take();
            var sent = Steps;
            one.Client.Raise(150, i, NetworkUtils.OptionsSlaves);
            Until(() => other.Heard.Count > 0);
            delays.Add(Steps - sent);
            Assert.True(i < 5000);

            // Waits a little, because the server disconnects a game that sends too many messages.
            StepSeconds(0.005);
        }

        // At least a quarter of the messages must arrive within 16 steps. Others may take longer, because the network
        // also has to wait for the processor.
        Assert.InRange(delays.Order().ElementAt(delays.Count / 4), 0, 1000 / 60);
        Assert.InRange(delays.Max(), 0, 2000);
    }

    /// <summary>Checks that both games have nearly the same estimate of the room's clock.</summary>
    internal static void AssertSameTime(RoomGame one, RoomGame other)
    {
        var before = one.Client.ServerTimestamp;
        Assert.InRange(other.Client.ServerTimestamp, before - ClockError, one.Client.ServerTimestamp + ClockError);
    }

    protected void Until(Func<bool> condition)
    {
        // Stop after the maximum number of steps, or earlier if the connections' timeout is short. Also stop if the
        // machine has paused for so long that connections may be lost.
        for (var end = Steps + Math.Min(MaxSteps, _timeout * 4); !condition();)
        {
            Assert.True(
                Steps < end && LongestStep.TotalMilliseconds < _timeout / 2,
                $"Waited in vain. {string.Join(" | ", _games.Select(static game => string.Join(", ", game.Heard)))}");
            Step();
        }
    }

    /// <summary>
    /// Runs all games for some seconds of real time, because the network doesn't use the simulated clock.
    /// </summary>
    protected void StepSeconds(double seconds)
    {
        for (var wait = Stopwatch.StartNew(); wait.Elapsed.TotalSeconds < seconds;)
        {
            Step();
        }
    }

    protected void Step()
    {
        (_longestStep, _lastStep) = (LongestStep, Stopwatch.GetTimestamp());
        Steps++;
        Thread.Sleep(1);
        Loop.Step(0.001);
    }
}
