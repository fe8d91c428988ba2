/*
 * Runs the server on its own threads with real sockets, where the order of events can differ from
 * run to run. One test sends a game's packets through a slow, lossy relay, one sends requests by
 * hand after a farewell, and one watches at which addresses a client opens its port. The first two
 * repeat their scenario, because a wrong order of threads may show up only sometimes. Their
 * players disconnect at the end of a round, so that the next one starts without a room.
 */
using System.Net;
using System.Net.NetworkInformation;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Testing;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>Tests the rooms' server with its threads and the real network.</summary>
public sealed class RoomThreadTests() : RoomFixture(isReal: true)
{
    [Fact]
    public void Players_who_enter_at_once_meet_and_get_all_events_in_order()
    {
        // Only Ben's packets pass through this relay; Anna connects straight to the server. With
        // 20 ms in each direction, his round trip must take at least 40 ms, which is checked
        // below.
        using var relay = new UdpRelay(Server.Port) { Delay = 20, Loss = 5 };
        for (var round = 0; round < 5; round++)
        {
            var (anna, ben) = (Connect(1001), Connect(1002, port: relay.Port));
            Until(() => anna.Heard.Contains("ready") && ben.Heard.Contains("ready"));
            anna.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
            ben.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
            Until(() => anna.Client.Players.Count == 2 && ben.Client.Players.Count == 2);
            Assert.Equal(anna.Members, ben.Members);
            anna.Take();
            ben.Take();
            for (var i = 0; i < 100; i++)
            {
                anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
                ben.Client.Raise(150, 1000 + i, NetworkUtils.OptionsGlobal);
            }

            Until(() => anna.Heard.Count == 200 && ben.Heard.Count == 200);
            Assert.Equal(anna.Heard, ben.Heard);
            Until(() => ben.Client.RoundTripTime >= 40);
            anna.Client.Disconnect();
            ben.Client.Disconnect();
        }
    }

    /// <summary>
    /// A client says goodbye, but some of its requests arrive afterwards. They must not open a room that nobody is in.
    /// </summary>
    [Fact]
    public void Requests_after_a_farewell_are_ignored()
    {
        var enter = new NetDataWriter();
        enter.Put((byte)RoomRequest.JoinOrCreate);
        enter.Put((byte)1);
        enter.Put(RoomName);
        enter.Put((byte)2);
        for (var i = 0; i < 20; i++)
        {
            // Anna stays outside until the stranger is gone. If she could then join, the
            // stranger's requests would have opened the room.
            var anna = Connect(1001);
            var isOut = false;
            var listener = new EventBasedNetListener();
            // With UnsyncedEvents, the library raises the events on its own threads, so nobody has
            // to poll this client.
            var game = new NetManager(listener) { UnsyncedEvents = true, DisconnectTimeout = Timeout };
            listener.PeerConnectedEvent += peer =>
            {
                peer.Send([(byte)RoomRequest.Farewell], DeliveryMethod.ReliableOrdered);
                for (var frame = 0; frame < 500; frame++)
                {
                    // The frames share an ordered channel with the farewell, so the server
                    // receives them after it.
                    peer.Send(enter, DeliveryMethod.ReliableOrdered);
                }
            };
            listener.PeerDisconnectedEvent += (_, _) => isOut = true;
            game.Start();
            game.Connect("127.0.0.1", Server.Port, WriteHello(Guests.Issue(1003)));
            Until(() => isOut && anna.Heard.Contains("ready"));
            game.Stop();
            anna.Client.JoinRoom(RoomName);
            // This matches both "joined" and "not joined", so the wait ends in either case and the
            // next line decides.
            Until(() => anna.Heard.Exists(static line => line.Contains("joined", StringComparison.Ordinal)));
            Assert.Equal($"not joined: {RoomRefusal.NoSuchRoom}", anna.Heard[^1]);
            anna.Client.Disconnect();
        }
    }

    /// <summary>Otherwise, firewalls would ask players about the game.</summary>
    [Theory]
    [InlineData("127.0.0.1", false)]
    [InlineData("192.0.2.1", true)]
    public void A_game_opens_a_port_to_other_machines_only_if_its_server_is_on_one_of_them(string host, bool isReachable)
    {
        var network = new WatchedNetwork();
        using var game = new NetworkRoomClient(Loop, () => new RoomDoor(host, Server.Port, 1001, Guests.Issue(1001)), network.Clock, network);
        game.Connect("us");
        // Nobody needs to answer at the host: the test waits just for the port to be opened.
        Until(() => network.Opened != null);
        Assert.Equal(isReachable, network.Opened!.Exists(static address => !IPAddress.IsLoopback(address)));
        Assert.All(WatchedNetwork.FindAddresses(Server.Port), static address => Assert.True(IPAddress.IsLoopback(address)));
    }

    /// <summary>The real network, which notes at which addresses the first port was opened.</summary>
    private sealed class WatchedNetwork : RoomNetwork
    {
        /// <summary>
        /// Start may run on another thread than the test that waits for this value.
        /// </summary>
        private volatile List<IPAddress>? _opened;

        public List<IPAddress>? Opened => _opened;

        public static List<IPAddress> FindAddresses(int port) =>
            [.. IPGlobalProperties.GetIPGlobalProperties().GetActiveUdpListeners().Where(end => end.Port == port).Select(static end => end.Address)];

        public override bool Start(NetManager end, IPAddress address, int port)
        {
            var isOpen = base.Start(end, address, port);
            // The port is known after the start. Later ports are ignored, as the first list is
            // kept.
            _opened ??= FindAddresses(end.LocalPort);
            return isOpen;
        }
    }
}
