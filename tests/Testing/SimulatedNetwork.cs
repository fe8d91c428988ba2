using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using LiteNetLib;
using LiteNetLib.Layers;

namespace Kesh.Testing;

/// <summary>
/// A network with a clock of its own. Packets travel and time passes only in <see cref="Step"/>, so it doesn't matter
/// how busy the machine is.
/// </summary>
/// <remarks>
/// The library can only receive packets through real sockets. So each packet is kept here until its time has come. Then
/// an empty one is sent to the socket, and its content is replaced.
/// </remarks>
public sealed class SimulatedNetwork : IDisposable
{
    /// <summary>Time between two updates of the library, in milliseconds. It then sends packets and pings.</summary>
    private const int UpdateTime = 5;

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

    public RoomClock Clock { get; } = new();

    /// <summary>Creates one end of the network, which isn't open yet.</summary>
    public NetManager Create(INetEventListener listener, SimulatedLine line)
    {
        var end = new End(this, line);
        end.Manager = new NetManager(listener, end) { IPv6Enabled = false };
        lock (_ends)
        {
            _ends.Add(end);
        }

        return end.Manager;
    }

    /// <summary>Runs the action in the next step.</summary>
    public void Run(Action action) => _actions.Enqueue(action);

    /// <summary>Sends a packet that doesn't come from the library.</summary>
    public void Send(IPEndPoint from, IPEndPoint to, byte[] data)
    {
        lock (_ends)
        {
            var lines = FindLines(from.Port, to.Port);
            if (lines.TrueForAll(static line => line.GetsThrough()))
            {
                _packets.Enqueue((from, to, data), (Clock.Milliseconds + lines.Sum(static line => line.Delay), ++_sent));
            }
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

    /// <summary>Ends all connections of the line as if the game's process had ended.</summary>
    public void Close(SimulatedLine line) => _ends.FindAll(end => end.Line == line).ForEach(static end => end.Manager.DisconnectAll());

    public void Dispose()
    {
        _ends.ForEach(static end => end.Manager.Stop());
        _trigger.Dispose();
        _sink.Dispose();
    }

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_avgRtt")]
    private static extern ref int RoundTrip(LiteNetPeer peer);

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_resendDelay")]
    private static extern ref float Patience(LiteNetPeer peer);

    private void Update(End end)
    {
        end.HasStarted |= end.Manager.IsRunning;
        end.Manager.GetConnectedPeers(_peers);
        foreach (var peer in _peers)
        {
            // The library measures in real time how long answers take and when to repeat a lost packet. Replace both
            // times. Here, all lost packets are repeated together, whenever the library's usual patience has passed.
            // In the first second of a real connection, they are repeated much sooner.
            var trip = Math.Min(2 * FindLines(end.Manager.LocalPort, peer.Port).Sum(static line => line.Delay), end.Manager.PingInterval);
            var patience = (int)(peer.ResendFixedDelay + (peer.ResendRttMultiplier * trip));
            RoundTrip(peer) = trip;
            Patience(peer) = Clock.Milliseconds % patience < UpdateTime ? 0f : float.MaxValue;
        }

        end.Manager.ManualUpdate(UpdateTime);
    }

    /// <summary>Returns the lines over which packets travel between two ports.</summary>
    private List<SimulatedLine> FindLines(int from, int to) =>
        _ends.FindAll(end => end.Manager.LocalPort == from || end.Manager.LocalPort == to).ConvertAll(static end => end.Line);

    private sealed class End(SimulatedNetwork network, SimulatedLine line) : PacketLayerBase(0)
    {
        private (IPEndPoint From, byte[] Data)? _arriving;

        public SimulatedLine Line => line;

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
