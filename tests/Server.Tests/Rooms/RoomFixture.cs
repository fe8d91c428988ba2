using System.Diagnostics;
using System.Net;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using Kesh.Testing;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>A room service and games that really connect to it. One loop steps all of them.</summary>
public abstract class RoomFixture : IDisposable
{
    protected const string RoomName = "duel";

    /// <summary>Milliseconds. Nobody counts as gone because the machine was busy or stood still for a while.</summary>
    protected const int Timeout = 600_000;

    /// <summary>Milliseconds by which a game may take the room's clock wrongly.</summary>
    protected const int ClockError = 100;

    /// <summary>Of a wait. They take a millisecond and more; time in which the machine stands still has none.</summary>
    private const int MaxSteps = 60_000;

    private readonly int _timeout;
    private readonly List<RoomGame> _games = [];
    private TimeSpan _longestStep;
    private long _lastStep;

    protected FrameLoop Loop { get; } = new();

    protected CapturedLog Log { get; } = new();

    /// <summary>How often the games had their turn so far.</summary>
    protected int Steps { get; private set; }

    /// <summary>The longest time from one of these turns to the next, or to now.</summary>
    protected TimeSpan LongestStep => SinceLastStep > _longestStep ? SinceLastStep : _longestStep;

    internal RoomGuests Guests { get; } = new(TimeProvider.System);

    internal RoomServer Server { get; }

    private TimeSpan SinceLastStep => _lastStep == 0 ? TimeSpan.Zero : Stopwatch.GetElapsedTime(_lastStep);

    /// <param name="timeout">Milliseconds of silence after which somebody counts as gone.</param>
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

    /// <summary>In the room, as the last of its members.</summary>
    internal RoomGame Enter(long uid, int maxPlayers = 2, int? port = null)
    {
        var game = Connect(uid, port: port);
        Until(() => game.Heard.Contains("ready"));
        game.Client.JoinOrCreateRoom(RoomName, new RoomOptions(maxPlayers));
        Until(() => game.Client.InRoom);
        return game;
    }

    /// <summary>What a game says first, with a key of player 1003.</summary>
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

    /// <summary>What one says reaches the other as quickly as ever, for a while and until the condition holds.</summary>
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

            // Who says more than a battle does is thrown out.
            StepSeconds(0.005);
        }

        // They come within a frame. Steps take a millisecond, and longer where the network has to wait for the processor too.
        Assert.InRange(delays.Order().ElementAt(delays.Count / 4), 0, 1000 / 60);
        Assert.InRange(delays.Max(), 0, 2000);
    }

    /// <summary>However long it takes to ask the one after the other.</summary>
    internal static void AssertSameTime(RoomGame one, RoomGame other)
    {
        var before = one.Client.ServerTimestamp;
        Assert.InRange(other.Client.ServerTimestamp, before - ClockError, one.Client.ServerTimestamp + ClockError);
    }

    protected void Until(Func<bool> condition)
    {
        // After some silences nothing more is to come, nor when the machine has missed what came.
        for (var end = Steps + Math.Min(MaxSteps, _timeout * 4); !condition();)
        {
            Assert.True(Steps < end && LongestStep.TotalMilliseconds < _timeout / 2, $"Waited in vain. {string.Join(" | ", _games.Select(static game => string.Join(", ", game.Heard)))}");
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

    protected void Step()
    {
        (_longestStep, _lastStep) = (LongestStep, Stopwatch.GetTimestamp());
        Steps++;
        Thread.Sleep(1);
        Loop.Step(0.001);
    }
}
