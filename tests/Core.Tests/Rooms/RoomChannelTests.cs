/*
 * Follows network events along their whole path: Streams.Raise sends to the room, the room calls
 * OnEvent, RoutePhotonEvent picks the channel from the event code and queues the event, and
 * Streams.ProcessQueue hands it to subscribers. Tests that call RoutePhotonEvent directly start at
 * the point of arrival, as if a peer had sent the message. The constructor replaces the static
 * NetworkUtils.Client with an offline room, and Dispose restores the previous one.
 */
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Core.Rooms;

public sealed class RoomChannelTests : IRoomEvents, IDisposable
{
    private readonly OfflineRoomClient _room = new();
    /// <summary>
    /// Field initializers run before the constructor's body, so this still gets the client that was
    /// set before the test.
    /// </summary>
    private readonly IRoomClient _before = NetworkUtils.Client;
    private readonly FrameLoop _loop = new();
    private readonly CapturedLog _log = new();

    public RoomChannelTests()
    {
        NetworkUtils.Client = _room;
        _room.StartOfflineMode();
        _room.JoinRandomRoom();
        _room.Payloads.Register((byte)NetMasterEvent.MasterPing, typeof(MasterPingData));
        _room.AddCallbackTarget(this);
        _loop.Step(0.1);
    }

    void IRoomEvents.OnEvent(RoomMessage message) => NetworkUtils.RoutePhotonEvent(message);

    public void Dispose()
    {
        // The queues are static, so they are emptied while this test's log and room are still in
        // place. Otherwise its events would reach the next test.
        Deliver();
        _log.Dispose();
        _loop.Dispose();
        NetworkUtils.Client = _before;
    }

    [Fact]
    public void A_raised_event_comes_back_through_the_room_and_the_queue()
    {
        var heard = new List<int>();
        using var subscription = Streams.Subscribe<int>(NetGlobalEvent.FightReady, heard.Add);

        Streams.Raise(NetGlobalEvent.FightReady, 12);
        // The room has already returned the event by now, but it waits in the queue until
        // ProcessQueue is called.
        Assert.Empty(heard);
        Streams.ProcessQueue();

        Assert.Equal([12], heard);
        Assert.Equal(
            [
                "#photon# [0001] Raise NetGlobalEvent.FightReady (155), data = 12",
                "#photon# [0001] NetGlobalEvent.FightReady (155), data = 12",
            ],
            _log.Lines);
    }

    /// <summary>
    /// Events arrive together after the connection has paused: here the end of a round, the news that two players are
    /// ready, and the end of the preparation.
    /// </summary>
    [Fact]
    public void Events_that_arrive_together_keep_their_order()
    {
        var heard = new List<string>();
        using var end = Streams.Subscribe(NetPlayerEvent.RoundFinished, () => heard.Add("end"));
        using var begin = Streams.Subscribe<int>(NetGlobalEvent.FightReady, id => heard.Add($"ready {id}"));
        using var fight = Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () => heard.Add("fight"));
        Receive(NetPlayerEvent.RoundFinished);
        Receive(NetGlobalEvent.FightReady, 1);
        Receive(NetGlobalEvent.FightReady, 2);
        Receive(NetGlobalEvent.RoundPreparationFinished);
        Deliver();

        // The order of arrival holds across two channels, and also between events with and without
        // content.
        Assert.Equal(["end", "ready 1", "ready 2", "fight"], heard);

        // Taking Enum lets one helper accept events of different channels. Convert.ToByte throws
        // if a number does not fit into a byte.
        static void Receive(Enum e, object? content = null) =>
            NetworkUtils.RoutePhotonEvent(new RoomMessage(Convert.ToByte(e, null), content));
    }

    /// <summary>A peer that sends invalid events must not delay the events of all others.</summary>
    [Fact]
    public void Refused_events_do_not_delay_accepted_ones()
    {
        var heard = new List<int>();
        using var subscription = Streams.Subscribe<int>(NetGlobalEvent.FightReady, heard.Add);
        foreach (var id in (int[])[-1, -2, -3, 4, 5])
        {
            // The second argument decides whether a message is accepted; here only positive
            // numbers are. The three refused ids take up no turn, so the first ProcessQueue
            // already delivers 4, and the next one 5.
            NetworkUtils.RoutePhotonEvent(new RoomMessage((byte)NetGlobalEvent.FightReady, id), static message => message.Content is > 0);
        }

        Streams.ProcessQueue();
        Assert.Equal([4], heard);
        Streams.ProcessQueue();
        Assert.Equal([4, 5], heard);
    }

    [Fact]
    public void An_event_with_a_payload_of_the_wrong_type_is_dropped_on_arrival()
    {
        var heard = new List<int>();
        using var subscription = Streams.Subscribe<int>(NetGlobalEvent.FightReady, heard.Add);
        // The text "12" is not converted, although it looks like a number. The event's type is
        // checked on arrival, so the subscriber never meets a wrong cast and stays subscribed for
        // the valid 12.
        NetworkUtils.RoutePhotonEvent(new RoomMessage((byte)NetGlobalEvent.FightReady, "12"));
        NetworkUtils.RoutePhotonEvent(new RoomMessage((byte)NetGlobalEvent.FightReady, 12));
        Streams.ProcessQueue();
        Assert.Equal([12], heard);
        Assert.Equal("#photon# Event 155 carries int, but came with String: it was dropped", _log.Lines[0]);
    }

    [Fact]
    public void A_payload_that_cannot_be_formatted_does_not_stop_the_log()
    {
        // An ordinary ping leaves no line, so the first line in the log belongs to the NaN record.
        // For the object whose ToString throws, the line contains the exception's message instead.
        NetworkUtils.RoutePhotonEvent(new RoomMessage((byte)NetMasterEvent.MasterPing, new MasterPingData()));
        NetworkUtils.RoutePhotonEvent(new RoomMessage(49, new MasterPingData { Time = float.NaN }));
        NetworkUtils.RoutePhotonEvent(new RoomMessage(49, new Unspeakable()));
        Deliver();
        Assert.Contains("NaN", _log.Lines[0]);
        Assert.Contains("no words", _log.Lines[1]);
    }

    [Fact]
    public void An_empty_payload_from_the_room_reads_as_null()
    {
        var record = new NetGlobalEventParam<object?>(NetGlobalEvent.SendSmile, null);

        // Null is a valid string reference, but an int cannot be null, so the second read throws.
        Assert.Null(record.Get<string>());
        Assert.Throws<InvalidCastException>(() => record.Get<int>());
    }

    [Fact]
    public void Pings_stay_out_of_the_log()
    {
        Streams.Raise(NetMasterEvent.MasterPing, new MasterPingData());
        NetworkUtils.RoutePhotonEvent(new RoomMessage((byte)NetPlayerEvent.PingAccept, null));
        Deliver();
        Assert.Empty(_log.Lines);

        // Only a ping with its record is left out when sending: the same event without a payload
        // is logged.
        Streams.Raise(NetMasterEvent.MasterPing);
        Assert.Equal(["#photon# [0001] Raise NetMasterEvent.MasterPing (6)"], _log.Lines);
        Streams.ProcessQueue();
    }

    /// <summary>
    /// The rows lie at the edges of the channels' ranges: 49 and 50, 149 and 150, 199 and 200. A
    /// code without a named member is shown by its number. Code 200 belongs to no channel, so
    /// nothing is queued or logged.
    /// </summary>
    [Theory]
    [InlineData(49, "NetMasterEvent.49")]
    [InlineData(50, "NetOpponentEvent.Undefined")]
    [InlineData(149, "NetPlayerEvent.149")]
    [InlineData(150, "NetGlobalEvent.Undefined")]
    [InlineData(199, "NetGlobalEvent.199")]
    [InlineData(200, null)]
    public void Each_event_code_belongs_to_one_channel(byte code, string? channel)
    {
        NetworkUtils.RoutePhotonEvent(new RoomMessage(code, null));

        Assert.Equal(channel == null, Streams.IsQueueEmpty());
        Streams.ProcessQueue();
        Assert.Equal(channel == null ? [] : [$"#photon# [0001] {channel} ({code}), data = "], _log.Lines);
    }

    [Fact]
    public void An_events_code_decides_who_receives_it()
    {
        Assert.Same(NetworkUtils.OptionsMaster, NetworkUtils.GetReceiverGroup(6));
        Assert.Same(NetworkUtils.OptionsSlaves, NetworkUtils.GetReceiverGroup(50));
        Assert.Same(NetworkUtils.OptionsGlobal, NetworkUtils.GetReceiverGroup(159));
        // The choice also depends on state: after Stop, code 50 goes to the master instead of the
        // slaves.
        NetworkUtils.Stop(this);
        Assert.Same(NetworkUtils.OptionsMaster, NetworkUtils.GetReceiverGroup(50));
    }

    /// <summary>
    /// In these rows, the team's group is team + 1 and the seat's group is 4 + 2 × team − order:
    /// team 1 with order 0 gives 2 and 6.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 1, 4)]
    [InlineData(0, 1, 1, 3)]
    [InlineData(1, 0, 2, 6)]
    [InlineData(1, 1, 2, 5)]
    public void A_player_joins_the_groups_of_their_team_and_their_seat(int team, int order, byte teamGroup, byte seatGroup)
    {
        // Joins the other team's groups first. The second call must replace them, because the room
        // may hold only the final two.
        NetworkUtils.SetInterestGroups(1 - team, order);
        NetworkUtils.SetInterestGroups(team, order);

        Assert.Equal(seatGroup, NetworkUtils.GetInterestGroup(team, order));
        Assert.Equal([teamGroup, seatGroup], _room.InterestGroups.Order());
    }

    private class MasterPingData : BaseData
    {
        public float Time { get; set; }

        public override void Serialize(NetworkWriter writer) => writer.Write(Time);

        public override void Deserialize(NetworkReader reader) => Time = reader.ReadSingle();
    }

    private sealed class Unspeakable
    {
        public override string ToString() => throw new InvalidOperationException("no words");
    }

    /// <summary>
    /// Repeats because one call may leave events queued, as when two events of the same channel are
    /// waiting.
    /// </summary>
    private static void Deliver()
    {
        while (!Streams.IsQueueEmpty())
        {
            Streams.ProcessQueue();
        }
    }
}
