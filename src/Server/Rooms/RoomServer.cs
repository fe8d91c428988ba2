using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>
/// The rooms' server. It admits players whom the game server knows, and passes messages on between the members of a
/// room.
/// </summary>
/// <remarks>
/// The network's threads admit games, limit what they send and answer time requests. Everything else runs on one
/// thread.
/// </remarks>
public sealed class RoomServer : INetEventListener, IDisposable
{
    private const int MaxConnections = 4096;

    /// <summary>
    /// Maximum number of connections for one player. A game needs one for playing and one for measuring the ping, and
    /// some old connections may not have ended yet.
    /// </summary>
    private const int MaxConnectionsOfPlayer = 4;

    /// <summary>
    /// Maximum number of packets that wait to be sent to one game. A game that has stopped reading must not fill our
    /// memory.
    /// </summary>
    private const int MaxUnread = 2000;

    /// <summary>Maximum number of frames that are handled before the network is told to send.</summary>
    private const int Batch = 64;

    /// <summary>
    /// Number of connected games that make the pause between two rounds of sending one millisecond longer.
    /// </summary>
    private const int GamesOfPause = 1000;

    private static readonly TimeSpan LongestOutside = TimeSpan.FromSeconds(30);

    private readonly RoomGuests _guests;
    private readonly TimeProvider _clock;
    private readonly RoomNetwork _network;
    private readonly NetManager _net;
    private readonly BlockingCollection<(Member Member, byte[]? Frame, bool IsGone)> _inbox = [];
    private readonly ConcurrentDictionary<long, int> _connections = [];
    private readonly Dictionary<(string Realm, string Name), Room> _rooms = [];
    private readonly NetDataReader _reader = new();
    private readonly NetDataWriter _writer = new();
    private readonly Thread? _thread;

    /// <param name="address">IPv4 address on which games connect over UDP.</param>
    /// <param name="timeout">Time of silence after which a game counts as gone, in milliseconds.</param>
    /// <param name="clock">The clock that battles follow.</param>
    /// <param name="port">0 for any free port.</param>
    /// <param name="network">Null for the real network.</param>
    /// <exception cref="PortTakenException"/>
    public RoomServer(IPAddress address, RoomGuests guests, int timeout, TimeProvider clock, int port = 0, RoomNetwork? network = null)
    {
        (_guests, _clock, _network) = (guests, clock, network ?? RoomNetwork.Real);
        LibraryLog.Silence();
        _net = _network.Create(this);
        (_net.UnsyncedEvents, _net.AutoRecycle, _net.MaxFragmentsCount) = (true, true, RoomProtocol.MaxFragments);
        LongestSilence = timeout;
        if (!_network.Start(_net, address, port))
        {
            throw FindProblem(address, port);
        }

        if (_network.HasThreads)
        {
            _thread = new Thread(Work) { Name = "Rooms", IsBackground = true };
            _thread.Start();
        }
    }

    public int Port => _net.LocalPort;

    /// <summary>Time of silence after which a game counts as gone, in milliseconds.</summary>
    internal int LongestSilence
    {
        set => (_net.DisconnectTimeout, _net.PingInterval) = (value, RoomProtocol.GetPingInterval(value));
    }

    private double Now => _clock.GetElapsedTime(0).TotalMilliseconds;

    public void Dispose()
    {
        _inbox.CompleteAdding();
        _thread?.Join();
        _net.Stop(sendDisconnectMessages: true);
    }

    /// <summary>Returns the names of the rooms in which players are, by the players' ids.</summary>
    internal Dictionary<long, string> FindRooms()
    {
        var (peers, rooms) = (new List<NetPeer>(), new Dictionary<long, string>());
        _net.GetConnectedPeers(peers);
        foreach (var peer in peers)
        {
            if (peer.Tag is Member { Room: { } room } member)
            {
                rooms[member.Uid] = room.Name;
            }
        }

        return rooms;
    }

    /// <summary>Ends the player's connections as if their game had been silent for too long.</summary>
    internal void Miss(long uid)
    {
        var peers = new List<NetPeer>();
        _net.GetConnectedPeers(peers);
        peers.FindAll(peer => peer.Tag is Member member && member.Uid == uid).ForEach(_net.DisconnectPeerForce);
    }

    void INetEventListener.OnConnectionRequest(ConnectionRequest request)
    {
        if (ReadHello(request.Data) is not var (uid, userId, realm) || _net.ConnectedPeersCount >= MaxConnections
            || _connections.GetValueOrDefault(uid) >= MaxConnectionsOfPlayer)
        {
            request.RejectForce();
            return;
        }

        _connections.AddOrUpdate(uid, 1, static (_, count) => count + 1);
        var peer = request.Accept();
        var member = new Member(peer, uid, userId, realm, _network.Clock);

        // The other members see the player's real id, whatever the game claims.
        member.Properties[RoomProperties.UserId] = (int)uid;
        peer.Tag = member;
    }

    void INetEventListener.OnNetworkReceive(NetPeer peer, NetPacketReader reader, byte channel, DeliveryMethod method)
    {
        if (peer.Tag is not Member member)
        {
            return;
        }

        if (!member.Spend(reader.AvailableBytes))
        {
            Expel(member, "it sends too much");
        }
        else if (reader.AvailableBytes > RoomProtocol.LongestFrame)
        {
            Log.Warning($"#server# {reader.AvailableBytes} bytes of player {member.Uid} at once were dropped");
        }
        else if (reader.AvailableBytes == 9 && reader.PeekByte() == (byte)RoomRequest.Time)
        {
            AnswerTime(peer, reader);
        }
        else
        {
            Enqueue(member, reader.GetRemainingBytes(), isGone: false);
        }
    }

    void INetEventListener.OnPeerDisconnected(NetPeer peer, DisconnectInfo info)
    {
        if (peer.Tag is Member member)
        {
            peer.Tag = null;
            _connections.AddOrUpdate(member.Uid, 0, static (_, count) => count - 1);
            _connections.TryRemove(new KeyValuePair<long, int>(member.Uid, 0));
            Enqueue(member, null, isGone: true);
        }
    }

    /// <summary>Called when a game has answered a ping. Lets the rooms' thread check the connection.</summary>
    void INetEventListener.OnNetworkLatencyUpdate(NetPeer peer, int latency)
    {
        if (peer.Tag is Member member)
        {
            Enqueue(member, null, isGone: false);
        }
    }

    void INetEventListener.OnPeerConnected(NetPeer peer)
    {
    }

    void INetEventListener.OnNetworkError(IPEndPoint endPoint, SocketError error)
    {
    }

    void INetEventListener.OnNetworkReceiveUnconnected(IPEndPoint from, NetPacketReader reader, UnconnectedMessageType type)
    {
    }

    /// <summary>Finds out why the port can't be opened, because the library doesn't say.</summary>
    private static IOException FindProblem(IPAddress address, int port)
    {
        try
        {
            using var probe = new Socket(address.AddressFamily, SocketType.Dgram, ProtocolType.Udp);
            probe.Bind(new IPEndPoint(address, port));
        }
        catch (SocketException error) when (error.SocketErrorCode == SocketError.AddressAlreadyInUse)
        {
            return new PortTakenException("UDP", port, error);
        }
        catch (SocketException)
        {
            // The port isn't taken, so the address is probably the problem.
        }

        return new IOException($"Is {address} an address of this machine? Rooms can't be opened there");
    }

    private static bool IsName(string text) => text.Length is > 0 and <= RoomProtocol.LongestName;

    private static void Expel(Member member, string why)
    {
        Log.Warning($"#server# The room connection of player {member.Uid} is closed: {why}");
        member.HasLeft = true;
        member.Peer.Disconnect();
    }

    private (long Uid, string UserId, string Realm)? ReadHello(NetDataReader hello)
    {
        try
        {
            if (hello.GetByte() != RoomProtocol.Version)
            {
                return null;
            }

            var (app, version, uid, key, userId) = (hello.GetString(), hello.GetString(), hello.GetLong(), hello.GetString(), hello.GetString());
            return IsName(userId) && _guests.IsKey(uid, key) ? (uid, userId, $"{app}\n{version}") : null;
        }
        catch (Exception error) when (IsNonsense(error))
        {
            return null;
        }
    }

    private static bool IsNonsense(Exception error) =>
        error is FormatException or ArgumentException or IndexOutOfRangeException or InvalidOperationException;

    private void AnswerTime(NetPeer peer, NetDataReader question)
    {
        question.GetByte();
        var answer = new NetDataWriter();
        answer.Put((byte)RoomNotice.Time);
        answer.Put(question.GetDouble());
        answer.Put(Now);
        peer.Send(answer, DeliveryMethod.ReliableOrdered);
        _net.TriggerUpdate();
    }

    /// <summary>Passes a message to the rooms' thread. If the network has no threads, handles it at once.</summary>
    private void Enqueue(Member member, byte[]? frame, bool isGone)
    {
        if (!_network.HasThreads)
        {
            Handle(member, frame, isGone);
            return;
        }

        try
        {
            _inbox.Add((member, frame, isGone));
        }
        catch (InvalidOperationException)
        {
            // The server is closing.
        }
    }

    private void Work()
    {
        var (waiting, lastSent) = (0, 0L);
        while (!_inbox.IsCompleted)
        {
            if (_inbox.TryTake(out var next, waiting > 0 ? GetPause(lastSent) : Timeout.Infinite))
            {
                Handle(next.Member, next.Frame, next.IsGone);
                waiting++;
                if (waiting < Batch && (_inbox.Count > 0 || GetPause(lastSent) > 0))
                {
                    continue;
                }
            }

            (waiting, lastSent) = (0, Stopwatch.GetTimestamp());
            _net.TriggerUpdate();
        }
    }

    /// <summary>
    /// Returns the time to wait before the network is told to send again, in milliseconds. Each round of sending goes
    /// through all connected games. With thousands of them, rounds without a pause would take up all the time.
    /// </summary>
    private int GetPause(long lastSent)
    {
        var pause = _net.ConnectedPeersCount / GamesOfPause;
        return pause == 0 ? 0 : Math.Max(0, pause - (int)Stopwatch.GetElapsedTime(lastSent).TotalMilliseconds);
    }

    private void Handle(Member member, byte[]? frame, bool isGone)
    {
        try
        {
            if (isGone)
            {
                Leave(member);
                member.HasLeft = true;
            }
            else if (member.HasLeft)
            {
                return;
            }
            else if (frame == null)
            {
                Watch(member);
            }
            else
            {
                _reader.SetSource(frame);
                Take(member, (RoomRequest)_reader.GetByte());
            }
        }
        catch (Exception error)
        {
            if (!IsNonsense(error))
            {
                Log.Error("#server# A room's message failed", error);
            }

            Leave(member);
            Expel(member, $"it sends nonsense, {error.Message}");
        }
    }

    private void Watch(Member member)
    {
        if (member.Room == null && _network.Clock.GetElapsedTime(member.OutsideSince) > LongestOutside)
        {
            Expel(member, "it enters no room");
        }
        else if (member.Peer.GetPacketsCountInReliableQueue(0, ordered: true) > MaxUnread)
        {
            Expel(member, "it reads no more");
        }
    }

    private void Take(Member member, RoomRequest request)
    {
        switch (request)
        {
            case RoomRequest.JoinOrCreate or RoomRequest.Join:
                Enter(member, mayCreate: request == RoomRequest.JoinOrCreate);
                break;
            case RoomRequest.Leave:
                Leave(member);
                break;
            case RoomRequest.Farewell:
                Leave(member);
                member.HasLeft = true;
                member.Peer.Disconnect();
                break;
            case RoomRequest.MaxPlayers:
                member.Room?.SetMaxPlayers(member, _reader.GetByte());
                break;
            case RoomRequest.PlayerProperty:
                SetProperty(member, _reader.GetString(), _reader.GetValue());
                break;
            case RoomRequest.Scene:
                member.Room?.SetScene(member, _reader.GetString(RoomProtocol.LongestName));
                break;
            case RoomRequest.Groups:
                member.Groups = _reader.GetByte();
                break;
            case RoomRequest.Raise:
                var (code, receivers, group) = (_reader.GetByte(), (Receivers)_reader.GetByte(), _reader.GetByte());
                member.Room?.Relay(member, code, receivers, group, _reader.GetRemainingBytesSpan(), Now);
                break;
            default:
                throw new FormatException($"request {request}");
        }
    }

    private void SetProperty(Member member, string key, object value)
    {
        if (!IsName(key) || value is string { Length: > RoomProtocol.LongestName }
            || (member.Properties.Count >= RoomProtocol.MaxProperties && !member.Properties.ContainsKey(key)))
        {
            throw new FormatException("a property that is too much");
        }

        if (key != RoomProperties.UserId)
        {
            member.Properties[key] = value;
            member.Room?.SetPlayerProperty(member, key, value);
        }
    }

    private void Enter(Member member, bool mayCreate)
    {
        var (stay, name, maxPlayers) = (_reader.GetByte(), _reader.GetString(), _reader.GetByte());
        Leave(member);
        member.Stay = stay;
        var room = _rooms.GetValueOrDefault((member.Realm, name));

        // Take the player's earlier connection out of the room. The server may not have noticed yet that it was lost.
        if (room?.Find(member.Uid) is { } earlier)
        {
            Leave(earlier);
            room = _rooms.GetValueOrDefault((member.Realm, name));
        }

        if (!IsName(name) || !_guests.IsInvited(name, member.Uid))
        {
            Refuse(member, RoomRefusal.NotInvited, "The room isn't meant for this player");
        }
        else if (room == null && !mayCreate)
        {
            Refuse(member, RoomRefusal.NoSuchRoom, "There is no such room");
        }
        else if (room is { IsFull: true } || room?.HasUserId(member.UserId) == true)
        {
            Refuse(member, RoomRefusal.RoomFull, "The room is full");
        }
        else
        {
            if (room == null)
            {
                room = new Room(name, maxPlayers, Now);
                _rooms[(member.Realm, name)] = room;
            }

            room.Enter(member);
        }
    }

    private void Leave(Member member)
    {
        if (member.Room is { } room)
        {
            member.OutsideSince = _network.Clock.GetTimestamp();
            room.Leave(member);
            if (room.IsEmpty)
            {
                _rooms.Remove((member.Realm, room.Name));
            }
        }
    }

    private void Refuse(Member member, RoomRefusal code, string text)
    {
        _writer.Reset();
        _writer.Put((byte)RoomNotice.Refused);
        _writer.Put((byte)0);
        _writer.Put((byte)code);
        _writer.Put(text);
        member.Send(_writer);
    }
}
