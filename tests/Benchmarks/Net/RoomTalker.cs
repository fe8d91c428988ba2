using System.Diagnostics;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Benchmarks.Net;

/// <summary>
/// Simulates a player of a duel who sends the current time five times a second. Has no thread of its own, because there
/// are thousands of players.
/// </summary>
internal sealed class RoomTalker : INetEventListener, IDisposable
{
    private const double MillisecondsBetween = 200;

    private readonly NetManager _net;
    private readonly NetDataWriter _writer = new();
    private readonly int _duel;
    private NetPeer? _peer;
    private double _last = Now;
    private double _next;

    public RoomTalker(int port, int duel, int seat, string key)
    {
        _duel = duel;
        _net = new NetManager(this) { DisconnectTimeout = 10_000, AutoRecycle = true };
        _net.StartInManualMode(0);
        _writer.Put(RoomProtocol.Version);
        _writer.Put("kesh");
        _writer.Put("");
        _writer.Put(UidOf(duel, seat));
        _writer.Put(key);
        _writer.Put($"{UidOf(duel, seat)}");
        _net.Connect("127.0.0.1", port, _writer);
    }

    /// <summary>Whether the player has joined the room of the duel.</summary>
    public bool IsInside { get; private set; }

    public int Heard { get; private set; }

    /// <summary>Times from sending a message to receiving it, in milliseconds.</summary>
    public List<double> Delays { get; private set; } = [];

    private static double Now => Stopwatch.GetElapsedTime(0).TotalMilliseconds;

    public static long UidOf(int duel, int seat) => 1000 + (duel * 2) + seat;

    public static string RoomOf(int duel) => $"duel {duel}";

    public void Forget() => Delays = new List<double>(10_000);

    public void Update()
    {
        var now = Now;
        if (IsInside && now >= _next)
        {
            _next = Math.Max(_next + MillisecondsBetween, now);
            Begin(RoomRequest.Raise);
            _writer.Put((byte)150);
            _writer.Put((byte)Receivers.All);
            _writer.Put((byte)0);
            _writer.Put(now);
            _peer!.Send(_writer, DeliveryMethod.ReliableOrdered);
        }

        _net.PollEvents();
        _net.ManualUpdate((float)(now - _last));
        _last = now;
    }

    public void Dispose() => _net.Stop();

    void INetEventListener.OnPeerConnected(NetPeer peer)
    {
        _peer = peer;
        Begin(RoomRequest.JoinOrCreate);
        _writer.Put((byte)1);
        _writer.Put(RoomOf(_duel));
        _writer.Put((byte)2);
        peer.Send(_writer, DeliveryMethod.ReliableOrdered);
    }

    void INetEventListener.OnNetworkReceive(NetPeer peer, NetPacketReader reader, byte channel, DeliveryMethod method)
    {
        var notice = (RoomNotice)reader.GetByte();
        if (notice == RoomNotice.Joined)
        {
            IsInside = true;

            // The first message waits for a random time, so that the messages of all players are spread evenly.
            _next = Now + (Random.Shared.NextDouble() * MillisecondsBetween);
        }
        else if (notice == RoomNotice.Event)
        {
            // Skip what comes before the time that was sent: the number of this visit to the room, the event's code,
            // the sender, whether the sender is the master, and the server's time.
            reader.SkipBytes(8);
            Heard++;
            Delays.Add(Now - reader.GetDouble());
        }
    }

    void INetEventListener.OnPeerDisconnected(NetPeer peer, DisconnectInfo info) =>
        Console.WriteLine($"A player of duel {_duel} was thrown out: {info.Reason}");

    void INetEventListener.OnNetworkError(System.Net.IPEndPoint endPoint, System.Net.Sockets.SocketError error)
    {
    }

    void INetEventListener.OnNetworkReceiveUnconnected(System.Net.IPEndPoint from, NetPacketReader reader, UnconnectedMessageType type)
    {
    }

    void INetEventListener.OnNetworkLatencyUpdate(NetPeer peer, int latency)
    {
    }

    void INetEventListener.OnConnectionRequest(ConnectionRequest request) => request.RejectForce();

    private void Begin(RoomRequest request)
    {
        _writer.Reset();
        _writer.Put((byte)request);
    }
}
