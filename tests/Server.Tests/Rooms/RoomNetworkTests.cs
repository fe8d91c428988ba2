using System.Diagnostics;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Testing;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>Bad lines and bad guests.</summary>
public sealed class RoomNetworkTests : RoomFixture
{
    private readonly UdpRelay _relay;

    public RoomNetworkTests() => _relay = new UdpRelay(Server.Port);

    public override void Dispose()
    {
        base.Dispose();
        _relay.Dispose();
    }

    [Fact]
    public void Short_cuts_go_unnoticed()
    {
        var (anna, ben) = (Enter(1001), Enter(1002, port: _relay.Port));
        ben.Take();
        for (var i = 0; i < 5; i++)
        {
            _relay.IsCut = true;
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
            StepSeconds(0.4);
            _relay.IsCut = false;
            Until(() => ben.Heard.Count > i);
        }

        Assert.Equal([.. Enumerable.Range(0, 5).Select(static i => $"150:{i}*")], ben.Heard);
    }

    [Fact]
    public void A_long_silence_is_a_departure_for_both_ends()
    {
        var (ben, anna) = (Enter(1002, port: _relay.Port), Enter(1001));
        Until(() => ben.Client.Players.Count == 2);
        anna.Take();
        ben.Take();
        _relay.IsCut = true;
        Until(() => anna.Heard.Count == 2 && ben.Heard.Count == 1);
        Assert.Equal(["1002 went: 1001*", "1001 leads"], anna.Heard);
        Assert.Equal(["ClientTimeout"], ben.Heard);
        Assert.Equal((false, false), (ben.Client.IsConnected, ben.Client.InRoom));
    }

    [Fact]
    public void On_a_slow_and_lossy_line_everything_arrives_in_order_and_clocks_agree()
    {
        (_relay.Delay, _relay.Loss) = (50, 5);
        var (anna, ben) = (Enter(1001), Enter(1002, port: _relay.Port));
        Assert.InRange(anna.Client.ServerTimestamp - ben.Client.ServerTimestamp, -100, 100);
        ben.Take();
        for (var i = 0; i < 100; i++)
        {
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
        }

        Until(() => ben.Heard.Count == 100);
        Assert.Equal([.. Enumerable.Range(0, 100).Select(static i => $"150:{i}*")], ben.Heard);
        Assert.InRange(ben.Client.RoundTripTime, 90, 1000);
    }

    [Fact]
    public void A_game_that_stands_still_for_too_long_is_gone()
    {
        var anna = Enter(1001);
        var ben = Connect(1002, static client => client.KeepAliveInBackground = 0.5f);
        Until(() => ben.Heard.Contains("ready"));
        Thread.Sleep(1500);
        Until(() => ben.Heard.Contains("ClientTimeout"));
        Assert.True(anna.Client.InRoom);
    }

    [Fact]
    public void Only_who_logged_in_gets_in()
    {
        Guests.Issue(1001);
        var stranger = Connect(1001, key: "wrong");
        Until(() => stranger.Heard.Count > 0);
        Assert.Equal(["Exception"], stranger.Heard);
    }

    /// <summary>Each costs the sender its connection, and nobody else notices.</summary>
    [Theory]
    [InlineData("unknown", 1, 200, 1)]
    [InlineData("cut short", 1, (int)RoomRequest.Raise, 1)]
    [InlineData("a flood", 5000, (int)RoomRequest.Groups, 2)]
    [InlineData("too long", 1, (int)RoomRequest.Raise, 60_000)]
    public void Nonsense_costs_the_sender_his_connection_alone(string what, int count, int request, int length)
    {
        var (anna, ben) = (Enter(1001), Enter(1002));
        var frame = new byte[length];
        frame[0] = (byte)request;
        var isOut = false;
        var listener = new EventBasedNetListener();
        var hostile = new NetManager(listener) { UnsyncedEvents = true };
        listener.PeerConnectedEvent += peer =>
        {
            for (var i = 0; i < count; i++)
            {
                peer.Send(frame, DeliveryMethod.ReliableOrdered);
            }
        };
        listener.PeerDisconnectedEvent += (_, _) => isOut = true;
        hostile.Start();
        var hello = new NetDataWriter();
        hello.Put(RoomProtocol.Version);
        hello.Put("kesh");
        hello.Put("");
        hello.Put(1003L);
        hello.Put(Guests.Issue(1003));
        hello.Put("hostile");
        hostile.Connect("127.0.0.1", Server.Port, hello);

        var slowest = 0.0;
        for (var i = 0; !isOut || i < 20; i++)
        {
            ben.Take();
            var sent = Stopwatch.StartNew();
            anna.Client.Raise(150, i, NetworkUtils.OptionsSlaves);
            Until(() => ben.Heard.Count > 0);
            slowest = Math.Max(slowest, sent.Elapsed.TotalMilliseconds);
            Assert.True(i < 1000, what);
        }

        hostile.Stop();
        Assert.InRange(slowest, 0, 2000);
        Assert.Equal(2, anna.Client.Players.Count);
    }
}
