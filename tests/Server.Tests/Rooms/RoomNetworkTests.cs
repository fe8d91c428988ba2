using System.Net;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>Tests the rooms' server with bad connections and hostile clients.</summary>
public sealed class RoomNetworkTests : RoomFixture
{
    [Fact]
    public void On_a_slow_and_lossy_connection_events_arrive_in_order_and_clocks_agree()
    {
        (BadLine.Delay, BadLine.Loss) = (50, 5);
        var (anna, ben) = (Enter(1001), Enter(1002, isOnBadLine: true));
        AssertSameTime(anna, ben);
        ben.Take();
        for (var i = 0; i < 100; i++)
        {
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
        }

        Until(() => ben.Heard.Count == 100);
        Assert.Equal([.. Enumerable.Range(0, 100).Select(static i => $"150:{i}*")], ben.Heard);
        Assert.InRange(ben.Client.Regions[0].Ping!.Value, 100, 130);
    }

    /// <summary>Each message takes 620 ms. Bots take free seats after ten seconds.</summary>
    [Fact]
    public void A_player_with_a_slow_line_soon_enters_a_room()
    {
        BadLine.Delay = 620;
        Enter(1001, isOnBadLine: true);
        Assert.InRange(Steps, 3 * 2 * BadLine.Delay, 4 * 2 * BadLine.Delay);
    }

    [Fact]
    public void A_game_that_freezes_for_too_long_is_disconnected()
    {
        var anna = Enter(1001);
        var ben = Connect(1002, static client => client.KeepAliveInBackground = 0.5f);
        Until(() => ben.Heard.Contains("ready"));

        // The connection notices that the game stands still when a ping is answered.
        Freeze(1.5);
        Step();
        Assert.Contains("ClientTimeout", ben.Heard);
        Assert.True(anna.Client.InRoom);
    }

    [Fact]
    public void A_game_without_a_valid_key_cannot_connect()
    {
        Guests.Issue(1001);
        var stranger = Connect(1001, GiveUpSoon, key: "wrong");
        Until(() => stranger.Heard.Count > 0);
        Assert.Equal(["Exception"], stranger.Heard);
    }

    /// <summary>The game stays in the room, and its next event arrives.</summary>
    [Fact]
    public void An_event_that_is_too_long_for_a_frame_is_not_sent()
    {
        var (anna, ben) = (Enter(1001), Enter(1002));
        anna.Client.Payloads.Register(150, typeof(LongSpeech));
        anna.Client.Raise(150, new LongSpeech(), NetworkUtils.OptionsGlobal);
        anna.Client.Raise(150, 7, NetworkUtils.OptionsGlobal);
        Until(() => ben.Heard.Contains("150:7*"));
        Assert.Equal(2, anna.Client.Players.Count);
    }

    [Fact]
    public void A_frame_that_is_too_long_is_dropped_and_the_next_one_is_processed()
    {
        var (isOut, isAnswered) = (false, false);
        var listener = new EventBasedNetListener();
        var game = Open(listener);
        listener.PeerConnectedEvent += peer =>
        {
            peer.Send(new byte[60_000], DeliveryMethod.ReliableOrdered);
            peer.Send([(byte)RoomRequest.Time, 0, 0, 0, 0, 0, 0, 0, 0], DeliveryMethod.ReliableOrdered);
        };
        listener.NetworkReceiveEvent += (_, _, _, _) => isAnswered = true;
        listener.PeerDisconnectedEvent += (_, _) => isOut = true;
        game.Connect("127.0.0.1", Server.Port, WriteHello(Guests.Issue(1003)));
        Until(() => isAnswered || isOut);
        game.Stop();
        Assert.True(isAnswered);
    }

    /// <summary>
    /// Sends an unknown request, a request that was cut short, or thousands of requests. Only their sender must be
    /// disconnected.
    /// </summary>
    [Theory]
    [InlineData(1, 200, 1)]
    [InlineData(1, (int)RoomRequest.Raise, 1)]
    [InlineData(5000, (int)RoomRequest.Groups, 2)]
    public void Invalid_requests_disconnect_only_their_sender(int count, int request, int length)
    {
        var (anna, ben) = (Enter(1001), Enter(1002));
        var frame = new byte[length];
        frame[0] = (byte)request;
        var isOut = false;
        var listener = new EventBasedNetListener();
        var hostile = Open(listener);
        listener.PeerConnectedEvent += peer =>
        {
            for (var i = 0; i < count; i++)
            {
                peer.Send(frame, DeliveryMethod.ReliableOrdered);
            }
        };
        listener.PeerDisconnectedEvent += (_, _) => isOut = true;
        hostile.Connect("127.0.0.1", Server.Port, WriteHello(Guests.Issue(1003)));

        TalkUndisturbed(anna, ben, () => isOut);
        hostile.Stop();
        Assert.Equal(2, anna.Client.Players.Count);
    }

    /// <summary>
    /// A stranger connects with a wrong key, another version or invalid data. The server must refuse this, and other
    /// players must not notice it.
    /// </summary>
    [Theory]
    [InlineData("wrong key")]
    [InlineData("other version")]
    [InlineData("cut short")]
    [InlineData("noise")]
    public void Invalid_connection_attempts_are_refused_and_disturb_no_player(string what)
    {
        var (anna, ben) = (Enter(1001, 3), Enter(1002, 3));
        var hello = WriteHello(what == "wrong key" ? "wrong" : Guests.Issue(1003));
        hello.Data[0] += (byte)(what == "other version" ? 1 : 0);
        var isIn = false;
        var listener = new EventBasedNetListener();
        listener.PeerConnectedEvent += _ => isIn = true;
        List<NetManager> strangers = [];
        for (var i = 0; i < 20; i++)
        {
            var stranger = Open(listener);
            stranger.MaxConnectAttempts = 3;
            strangers.Add(stranger);
            if (what == "noise")
            {
                var noise = new byte[1 + (i * 20)];
                Random.Shared.NextBytes(noise);
                var server = new IPEndPoint(IPAddress.Loopback, Server.Port);
                stranger.SendUnconnectedMessage(noise, server);
                Network.Send(new IPEndPoint(IPAddress.Loopback, 1 + i), server, noise);
            }
            else
            {
                stranger.Connect("127.0.0.1", Server.Port, what == "cut short" ? NetDataWriter.FromBytes(hello.Data, 0, 6) : hello);
            }
        }

        TalkUndisturbed(anna, ben, static () => true);
        Assert.False(isIn);
        Assert.Equal("1001* 1002 1003", Enter(1003, 3).Members);
    }

    /// <summary>
    /// A player opens 20 connections and sends nothing over them. The server must accept only a few, and must close
    /// these after a while.
    /// </summary>
    [Fact]
    public void Silent_connections_of_a_player_are_limited_and_end_by_themselves()
    {
        var (anna, ben) = (Enter(1001, 3), Enter(1002, 3));
        var hello = WriteHello(Guests.Issue(1003));
        for (var i = 0; i < 20; i++)
        {
            var game = Open(new EventBasedNetListener());
            game.Connect("127.0.0.1", Server.Port, hello);
            game.Stop(sendDisconnectMessages: false);
        }

        TalkUndisturbed(anna, ben, static () => true);
        var late = Connect(1003, GiveUpSoon);
        Until(() => late.Heard.Count > 0);
        Assert.Equal(["Exception"], late.Heard);
        Server.LongestSilence = 500;
        Until(() =>
        {
            if (late.Heard.Contains("Exception"))
            {
                late = Connect(1003, GiveUpSoon);
            }

            return late.Heard.Contains("ready");
        });
    }

    /// <summary>
    /// Shortens the pauses between a client's attempts to connect. The client repeats its attempt ten times, because
    /// the server doesn't answer a client that it refuses.
    /// </summary>
    private static void GiveUpSoon(NetworkRoomClient client) => client.PauseBetweenAttempts = TimeSpan.FromMilliseconds(20);

    private sealed class LongSpeech : INetworkSerializable
    {
        public void Serialize(NetworkWriter writer) => Array.ForEach(new int[RoomProtocol.LongestFrame], writer.WritePacked);

        public void Deserialize(NetworkReader reader)
        {
        }
    }
}
