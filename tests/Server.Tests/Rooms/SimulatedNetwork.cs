using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Kesh.Net.Rooms;
using LiteNetLib;
using LiteNetLib.Layers;

namespace Kesh.Server.Rooms;

/// <summary>
/// A network with a clock of its own. Packets travel and time passes only in <see cref="Step"/>, so it doesn't matter
/// how busy the machine is.
/// </summary>
/// <remarks>
/// The library can only receive packets through real sockets. So each packet is kept here until its time has come. Then
/// an empty one is sent to the socket, and its content is replaced.
/// </remarks>
internal sealed class SimulatedNetwork : RoomNetwork, IDisposable
{
    /// <summary>Time between two updates of the library, in milliseconds. It then sends packets and pings.</summary>
    private const int UpdateTime = 5;

    /// <summary>On a lossy line, one of this number of packets is lost.</summary>
    private const int LossInterval = 20;

    private readonly List<End> _ends = [];
    private readonly List<NetPeer> _peers = [];
    private readonly ConcurrentQueue<Action> _actions = [];
    private readonly PriorityQueue<(IPEndPoint From, IPEndPoint To, byte[] Data), (long Time, int Number)> _packets = new();
    private readonly Socket _trigger = new(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);

    /// <summary>Receives what the library sends, and is never read.</summary>
    private readonly Socket _sink = new(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
    private int _sent;

    public SimulatedNetwork()
    {
        _trigger.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        _sink.Bind(new IPEndPoint(IPAddress.Loopback, 0));
    }

    public override bool HasThreads => false;

    public override RoomClock Clock { get; } = new();

    /// <summary>The line of one game, which can be bad. The other games' lines are good.</summary>
    public NetManager? BadLine { get; set; }

    /// <summary>Delay of the bad line in each direction, in milliseconds.</summary>
    public int Delay { get; set; }

    /// <summary>Whether the bad line loses some packets.</summary>
    public bool IsLossy { get; set; }

    /// <summary>Whether the bad line loses all packets.</summary>
    public bool IsCut { get; set; }

    /// <summary>The end that was created last.</summary>
    public NetManager Newest => _ends[^1].Manager;

    public override NetManager Create(INetEventListener listener)
    {
        var end = new End(this);
        end.Manager = new NetManager(listener, end) { IPv6Enabled = false };
        _ends.Add(end);
        return end.Manager;
    }

    public override bool Start(NetManager end, IPAddress address, int port) =>
        end.StartInManualMode(IPAddress.Loopback, IPAddress.IPv6None, port);

    /// <summary>Runs the action in the next step.</summary>
    public override Task Run(Action action)
    {
        _actions.Enqueue(action);
        return Task.CompletedTask;
    }

    /// <summary>Sends a packet that doesn't come from the library.</summary>
    public void Send(IPEndPoint from, IPEndPoint to, byte[] data)
    {
        var isBad = BadLine is { } bad && (bad.LocalPort == from.Port || bad.LocalPort == to.Port);
        _sent++;
        if (!isBad || !(IsCut || (IsLossy && _sent % LossInterval == 0)))
        {
            _packets.Enqueue((from, to, data), (Clock.Milliseconds + (isBad ? Delay : 0), _sent));
        }
    }

    /// <summary>Lets a millisecond pass.</summary>
    public void Step()
    {
        Clock.Milliseconds++;
        while (_actions.TryDequeue(out var action))
        {
            action();
        }

        while (_packets.TryPeek(out var packet, out var due) && due.Time < Clock.Milliseconds)
        {
            _packets.Dequeue();
            _ends.Find(end => end.Manager.IsRunning && end.Manager.LocalPort == packet.To.Port)?.Receive(packet.From, packet.Data);
        }

        if (Clock.Milliseconds % UpdateTime == 0)
        {
            _ends.RemoveAll(static end => end.HasStarted && !end.Manager.IsRunning);
            _ends.ToList().ForEach(Update);
        }
    }

    public void Dispose()
    {
        _ends.ForEach(static end => end.Manager.Stop());
        _trigger.Dispose();
        _sink.Dispose();
    }

    private void Update(End end)
    {
        // The library measures in real time when to repeat a packet. Let it repeat packets in each update instead.
        end.Manager.GetConnectedPeers(_peers);
        _peers.ForEach(static peer => (peer.ResendFixedDelay, peer.ResendRttMultiplier) = (0f, 0f));
        end.HasStarted |= end.Manager.IsRunning;
        end.Manager.ManualUpdate(UpdateTime);
    }

    private sealed class End(SimulatedNetwork network) : PacketLayerBase(0)
    {
        private (IPEndPoint From, byte[] Data)? _arriving;

        public NetManager Manager { get; set; } = null!;

        public bool HasStarted { get; set; }

        public void Receive(IPEndPoint from, byte[] data)
        {
            _arriving = (from, data);
            network._trigger.SendTo([0], new IPEndPoint(IPAddress.Loopback, Manager.LocalPort));
            while (_arriving != null && Manager.IsRunning)
            {
                Manager.PollEvents();
            }
        }

        public override void ProcessInboundPacket(ref IPEndPoint endPoint, ref byte[] data, ref int length)
        {
            length = 0;
            if (_arriving is (var from, var content))
            {
                (_arriving, endPoint, length) = (null, from, content.Length);
                content.CopyTo(data, 0);
            }
        }

        public override void ProcessOutBoundPacket(ref IPEndPoint endPoint, ref byte[] data, ref int offset, ref int length)
        {
            var target = new IPEndPoint(endPoint.Address, endPoint.Port);
            network.Send(new IPEndPoint(IPAddress.Loopback, Manager.LocalPort), target, data.AsSpan(offset, length).ToArray());
            endPoint = (IPEndPoint)network._sink.LocalEndPoint!;
        }
    }
}
