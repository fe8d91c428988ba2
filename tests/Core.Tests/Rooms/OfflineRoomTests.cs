/*
 * Checks OfflineRoomClient, which plays the part of a room with a single local player. The class
 * registers itself as a callback target and writes the callbacks to _heard. They run before the
 * calls that cause them return, so the tests can compare _heard at once; only a scene that is
 * loading holds events back. The room takes its time from the FrameLoop, which the tests advance
 * by hand.
 */
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Core.Rooms;

public sealed class OfflineRoomTests : IRoomEvents, IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly OfflineRoomClient _room;
    private readonly List<string> _heard = [];

    public OfflineRoomTests()
    {
        _room = new OfflineRoomClient(_loop.Clock);
        _room.AddCallbackTarget(this);
        _room.Payloads.Register(7, typeof(PayloadTests.Names));
    }

    void IRoomEvents.OnConnectedToMaster() => _heard.Add("ready");

    void IRoomEvents.OnCreatedRoom() => _heard.Add("created");

    void IRoomEvents.OnJoinedRoom() => _heard.Add($"joined as master: {_room.LocalPlayer.IsMasterClient}");

    void IRoomEvents.OnLeftRoom() => _heard.Add("left");

    void IRoomEvents.OnDisconnected(DisconnectCause cause) => _heard.Add($"{cause}");

    void IRoomEvents.OnJoinRoomFailed(int code, string message) => _heard.Add("refused");

    /// <summary>
    /// A Names record is shown by its number of entries and other content by its value. Null leaves
    /// nothing after the colon, as in "2: ".
    /// </summary>
    void IRoomEvents.OnEvent(RoomMessage message) =>
        _heard.Add($"{message.Code}: {(message.Content as PayloadTests.Names)?.All.Count ?? message.Content}");

    public void Dispose()
    {
        _log.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void Joining_and_leaving_a_room_raises_its_events_before_the_calls_return()
    {
        var local = _room.LocalPlayer;
        // The second round shows that leaving resets the client: the timestamp is 0 again, and the
        // same local player can join once more.
        for (var round = 0; round < 2; round++)
        {
            _heard.Clear();
            Assert.Equal(0, _room.ServerTimestamp);
            _room.StartOfflineMode();
            _loop.Step(0.5);
            // The step of half a second gives 500 ms, and the count begins at 1. A reading of 0 is
            // what the client gives before offline mode starts.
            Assert.Equal(501, _room.ServerTimestamp);
            _room.JoinRandomRoom();
            Assert.Equal([local], _room.Players);
            _room.Disconnect();

            Assert.Equal(["ready", "created", "joined as master: True", "left", "ByClientLogic"], _heard);
            Assert.False(_room.InRoom || _room.OfflineMode || local.IsMasterClient);
            Assert.NotEmpty(local.UserId);
        }
    }

    [Fact]
    public void Calls_that_need_a_connection_fail_at_once()
    {
        _room.Connect("us");
        _room.JoinRoom("duel");

        Assert.Equal(["Exception", "refused"], _heard);
    }

    [Fact]
    public void A_record_arrives_as_it_was_when_it_was_sent()
    {
        Enter();
        var names = new PayloadTests.Names { All = ["a", "b"] };
        _room.SceneLoader = _ => Task.CompletedTask;
        _room.Raise(7, names, NetworkUtils.OptionsGlobal);
        names.All.Clear();
        _room.Raise(7, names, NetworkUtils.OptionsMaster);
        _room.Raise(7, names, NetworkUtils.OptionsSlaves);
        _room.Raise(7, names, NetworkUtils.PlayerGroupOptions[4]);

        // Only two of the four events arrive. The player is alone and is the master, so the global
        // and master options reach them, while the options for slaves and for a group they have
        // not joined do not. The first record still counts two entries, the second none.
        Assert.Equal(["7: 2", "7: 0"], _heard);
    }

    [Fact]
    public void A_scene_gets_the_events_that_were_raised_while_it_was_loading()
    {
        Enter();
        // Keeps the scene loading until the test sets the result.
        var loading = new TaskCompletionSource();
        _room.SceneLoader = _ => loading.Task;
        _room.LoadSceneForAll("Battle");
        _room.Raise(1, 10, NetworkUtils.OptionsGlobal);
        _room.Raise(2, null, NetworkUtils.OptionsGlobal);
        Assert.Empty(_heard);

        loading.SetResult();

        // The events held back arrive in the order of sending by the time SetResult returns.
        Assert.Equal(["1: 10", "2: "], _heard);
    }

    [Fact]
    public void Raising_an_event_outside_a_room_only_logs_a_line()
    {
        _room.Raise(1, 10, NetworkUtils.OptionsGlobal);

        Assert.Empty(_heard);
        Assert.Single(_log.Lines);
    }

    private void Enter()
    {
        _room.StartOfflineMode();
        _room.JoinRandomRoom();
        // Drops the callbacks from starting and joining, so that a test sees only what it causes
        // itself.
        _heard.Clear();
    }
}
