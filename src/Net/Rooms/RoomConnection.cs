using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Net.Rooms;

/// <summary>
/// A connection to the rooms' server. It can't be reused after it has ended. Its threads keep it alive while the game's
/// loop stands still, and queue the received frames for the loop.
/// </summary>
internal sealed class RoomConnection : INetEventListener
{
    /// <summary>
    /// Number of times that the connection asks for the server's time when it opens. The answer that arrives fastest
    /// gives the most exact time.
    /// </summary>
    private const int TimeAnswers = 4;

    /// <summary>
    /// Time after which the answers that have already arrived are enough, in milliseconds. Otherwise, a player with a
    /// slow line could be too late for their battle. The other answers still make the clock more exact.
    /// </summary>
    private const double LongestMeasuring = 500;

    /// <summary>
    /// Maximum time to wait for the server to close the connection. The messages that were sent just before, such as
    /// the last one of a battle, can take several seconds on a bad line.
    /// </summary>
    private static readonly TimeSpan LongestFarewell = TimeSpan.FromSeconds(10);

    private readonly RoomNetwork _network;
    private readonly NetManager _net;
    private readonly ConcurrentQueue<byte[]> _received = new();
    private readonly TaskCompletionSource _over = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly TimeProvider _clock;
    private readonly float _longestPause;
    private NetPeer? _peer;
    private long _lastPump;
    private double _bestTrip = double.MaxValue;
    private double _serverAhead;
    private double _connectedAt;
    private int _timeAnswers;
    private int _cause;
    private volatile bool _isReady;

    /// <param name="hello">Identifies the player and the game.</param>
    /// <param name="timeout">Time of silence after which the server counts as gone, in milliseconds.</param>
    /// <param name="longestPause">
    /// Maximum time for which the game's loop may stand still, in seconds; 0 for no limit.
    /// </param>
    /// <param name="clock">Clock from which the server's time is calculated.</param>
    public RoomConnection(RoomDoor door, NetDataWriter hello, int timeout, float longestPause, TimeProvider clock, RoomNetwork network)
    {
        (_clock, _network, _longestPause) = (clock, network, longestPause);
        Touch();
        _net = network.Create(this);
        (_net.UnsyncedEvents, _net.AutoRecycle, _net.MaxFragmentsCount) = (true, true, RoomProtocol.MaxFragments);
        (_net.DisconnectTimeout, _net.PingInterval) = (timeout, RoomProtocol.GetPingInterval(timeout));
        network.Run(() => Open(door, hello)).Forget($"#{NetworkUtils.Tag}# Connecting");
    }

    /// <summary>
    /// Whether the connection was established and the server's time is known. This stays true after the connection has
    /// ended; see <see cref="Cause"/>.
    /// </summary>
    public bool IsReady => _isReady;

    /// <summary>
    /// Why the connection has ended; <see cref="DisconnectCause.None"/> while it is open or being opened.
    /// </summary>
    public DisconnectCause Cause => (DisconnectCause)Volatile.Read(ref _cause);

    /// <summary>
    /// Time that a message currently takes to the server and back, in milliseconds; 0 while it is unknown.
    /// </summary>
    public int RoundTripTime => _peer is { RoundTripTime: > 0 and var trip } ? trip : _isReady ? Trip : 0;

    /// <summary>Shortest time that a request for the server's time has taken, in milliseconds; at least 1.</summary>
    public int Trip => Math.Max(1, (int)_bestTrip);

    /// <summary>Current time of the server's clock, in milliseconds.</summary>
    public double ServerTime => Now + Volatile.Read(ref _serverAhead);

    private double Now => _clock.GetElapsedTime(0).TotalMilliseconds;

    /// <summary>Pause between two attempts to reach the server. After ten repetitions, the connection fails.</summary>
    public TimeSpan PauseBetweenAttempts
    {
        set => _net.ReconnectDelay = (int)value.TotalMilliseconds;
    }

    /// <summary>Notes that the game's loop is running.</summary>
    public void Touch() => Volatile.Write(ref _lastPump, _network.Clock.GetTimestamp());

    public bool TryReceive(out byte[] frame) => _received.TryDequeue(out frame!);

    public void Send(NetDataWriter frame)
    {
        _peer?.Send(frame, DeliveryMethod.ReliableOrdered);
        _net.TriggerUpdate();
    }

    /// <summary>
    /// Closes the connection in the background, after giving the frames that were already sent some time to arrive.
    /// </summary>
    public void Close()
    {
        End(DisconnectCause.ByClientLogic);
        SayFarewell().Forget($"#{NetworkUtils.Tag}# Saying farewell");
    }

    void INetEventListener.OnPeerConnected(NetPeer peer)
    {
        (_peer, _connectedAt) = (peer, Now);
        AskTime(peer);
    }

    void INetEventListener.OnNetworkReceive(NetPeer peer, NetPacketReader reader, byte channel, DeliveryMethod method)
    {
        if (reader.AvailableBytes == 17 && reader.PeekByte() == (byte)RoomNotice.Time)
        {
            reader.GetByte();
            TakeTime(peer, asked: reader.GetDouble(), server: reader.GetDouble());
        }
        else
        {
            _received.Enqueue(reader.GetRemainingBytes());
        }
    }

    void INetEventListener.OnPeerDisconnected(NetPeer peer, DisconnectInfo info)
    {
        End(info.Reason switch
        {
            DisconnectReason.Timeout => DisconnectCause.ClientTimeout,

            // The server no longer recognizes the connection.
            DisconnectReason.PeerNotFound => DisconnectCause.ServerTimeout,
            DisconnectReason.RemoteConnectionClose => DisconnectCause.Other,
            _ => DisconnectCause.Exception,
        });
        _over.TrySetResult();
        _network.Run(Stop).Forget($"#{NetworkUtils.Tag}# Closing");
    }

    /// <summary>
    /// Called when the server has answered a ping. Closes the connection if the game's loop has stood still for too
    /// long.
    /// </summary>
    void INetEventListener.OnNetworkLatencyUpdate(NetPeer peer, int latency)
    {
        if (Cause == DisconnectCause.None && _longestPause > 0f
            && _network.Clock.GetElapsedTime(Volatile.Read(ref _lastPump)).TotalSeconds > _longestPause)
        {
            End(DisconnectCause.ClientTimeout);
            SayFarewell().Forget($"#{NetworkUtils.Tag}# Saying farewell");
        }
    }

    void INetEventListener.OnNetworkError(IPEndPoint endPoint, SocketError error) =>
        Log.Warning($"#{NetworkUtils.Tag}# {error}");

    void INetEventListener.OnNetworkReceiveUnconnected(IPEndPoint from, NetPacketReader reader, UnconnectedMessageType type)
    {
    }

    void INetEventListener.OnConnectionRequest(ConnectionRequest request) => request.RejectForce();

    private void Open(RoomDoor door, NetDataWriter hello)
    {
        lock (_net)
        {
            if (Cause != DisconnectCause.None)
            {
                return;
            }

            try
            {
                // If the host has an IPv6 address, the library would prefer it, but the rooms' server only uses IPv4.
                var address = Dns.GetHostAddresses(door.Host, AddressFamily.InterNetwork) is [var first, ..]
                    ? first
                    : throw new SocketException((int)SocketError.HostNotFound);

                // If the server is on this machine, no other may reach the port. Otherwise, firewalls would ask the
                // player.
                _network.Start(_net, IPAddress.IsLoopback(address) ? IPAddress.Loopback : IPAddress.Any, 0);
                _net.Connect(new IPEndPoint(address, door.Port), hello);
            }
            catch (Exception error) when (error is SocketException or ArgumentException or InvalidOperationException)
            {
                // For example, the host has no address.
                Log.Warning($"#{NetworkUtils.Tag}# {error.Message}");
                End(DisconnectCause.Exception);
                _net.Stop();
            }
        }
    }

    /// <summary>Notes why the connection has ended. Only the first cause counts.</summary>
    private void End(DisconnectCause cause) => Interlocked.CompareExchange(ref _cause, (int)cause, (int)DisconnectCause.None);

    private async Task SayFarewell()
    {
        if (_peer is { } peer)
        {
            var farewell = new NetDataWriter();
            farewell.Put((byte)RoomRequest.Farewell);
            peer.Send(farewell, DeliveryMethod.ReliableOrdered);
            _net.TriggerUpdate();
            await Task.WhenAny(_over.Task, Task.Delay(LongestFarewell, _network.Clock)).ConfigureAwait(false);
        }

        await _network.Run(Stop).ConfigureAwait(false);
    }

    private void Stop()
    {
        lock (_net)
        {
            _net.Stop();
        }
    }

    private void AskTime(NetPeer peer)
    {
        var question = new NetDataWriter();
        question.Put((byte)RoomRequest.Time);
        question.Put(Now);
        peer.Send(question, DeliveryMethod.ReliableOrdered);
        _net.TriggerUpdate();
    }

    private void TakeTime(NetPeer peer, double asked, double server)
    {
        var now = Now;
        if (now - asked < _bestTrip)
        {
            _bestTrip = now - asked;
            Volatile.Write(ref _serverAhead, server + (_bestTrip / 2.0) - now);
        }

        _isReady |= ++_timeAnswers == TimeAnswers || now - _connectedAt > LongestMeasuring;
        if (_timeAnswers < TimeAnswers)
        {
            AskTime(peer);
        }
    }
}
