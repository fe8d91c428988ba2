using Kesh.Core.Rooms;
using Kesh.Runtime;
using LiteNetLib.Utils;

namespace Kesh.Net.Rooms;

/// <summary>
/// The client of the rooms' server. It handles the received messages once per frame of the game. Offline, it uses an
/// <see cref="OfflineRoomClient"/>.
/// </summary>
/// <remarks>
/// While the battle's scene is loading, no message from the room is handled, not even that a player has left. All of
/// them wait for the new scene.
/// </remarks>
public sealed partial class NetworkRoomClient : IRoomClient, IDisposable
{
    /// <summary>Code of the region in which the game server is. There are no other regions.</summary>
    private const string OnlyRegion = "us";

    private readonly Func<RoomDoor?> _findDoor;
    private readonly TimeProvider _clock;
    private readonly RoomNetwork _network;
    private readonly OfflineRoomClient _offline;
    private readonly List<IRoomEvents> _targets = [];
    private readonly List<RoomPlayer> _players = [];
    private readonly Dictionary<byte, RoomPlayer> _members = [];
    private readonly NetDataWriter _writer = new();
    private readonly IDisposable _pump;
    private RoomConnection? _connection;
    private double _timeOrigin;
    private bool _isAnnounced;
    private bool _isJoining;
    private bool _isCreating;
    private byte _stay;
    private byte _master;
    private byte _groups;
    private int _regionPing;

    /// <param name="loop">The main thread's loop.</param>
    /// <param name="findDoor">Finds out how to reach the server. Returns null before the first login.</param>
    /// <param name="clock">
    /// Clock from which the server's time is calculated. It must run as fast as the server's own clock.
    /// </param>
    public NetworkRoomClient(FrameLoop loop, Func<RoomDoor?> findDoor, TimeProvider clock, RoomNetwork network)
    {
        (_findDoor, _clock, _network) = (findDoor, clock, network);
        LocalPlayer = new RoomPlayer(Guid.NewGuid().ToString("N"));
        _offline = new OfflineRoomClient(loop.Clock, LocalPlayer);
        _pump = loop.Every(FramePhase.Update, Pump);
    }

    public string AppId { get; set; } = "";

    public string GameVersion { get; set; } = "";

    public float KeepAliveInBackground { get; set; }

    public int DisconnectTimeout { get; set; }

    /// <summary>Pause before the next attempt to reach the server.</summary>
    public TimeSpan PauseBetweenAttempts
    {
        get;
        set
        {
            field = value;
            _connection?.PauseBetweenAttempts = value;
        }
    } = TimeSpan.FromSeconds(0.5);

    /// <summary>Whether there is a connection, even one that is still being made.</summary>
    public bool IsConnected => _connection != null;

    public bool InRoom => _offline.InRoom || _players.Count > 0;

    public bool OfflineMode => _offline.OfflineMode;

    public bool IsMasterClient => LocalPlayer.IsMasterClient;

    public RoomPlayer LocalPlayer { get; }

    public IReadOnlyList<RoomPlayer> Players => OfflineMode ? _offline.Players : _players;

    public int ServerTimestamp => OfflineMode ? _offline.ServerTimestamp
        : _connection is { IsReady: true } connection ? 1 + (int)Math.Max(0.0, connection.ServerTime - _timeOrigin)
        : 0;

    public int RoundTripTime => _connection?.RoundTripTime ?? 0;

    public IReadOnlyList<RoomRegion> Regions => _regionPing > 0 ? [new RoomRegion(OnlyRegion) { Ping = _regionPing }] : [];

    public RoomPayloads Payloads => _offline.Payloads;

    public Func<string, Task>? SceneLoader
    {
        get => _offline.SceneLoader;
        set => _offline.SceneLoader = value;
    }

    public void Connect(string region)
    {
        Disconnect();
        if (_findDoor() is not { } door)
        {
            Notify(static target => target.OnDisconnected(DisconnectCause.Exception));
            return;
        }

        _isAnnounced = false;
        _connection = Open(door);
    }

    public void ConnectToBestRegion() => Connect(OnlyRegion);

    /// <summary>Forgets the measured ping. The best region stays the same, because there is only one.</summary>
    public void ForgetBestRegion() => _regionPing = 0;

    public void PingRegion(RoomRegion region, Action<RoomRegion> onDone) =>
        Measure(region, onDone).Forget($"#{NetworkUtils.Tag}# Measuring {region.Code}");

    public void StartOfflineMode()
    {
        Disconnect();
        _offline.StartOfflineMode();
    }

    public void Disconnect()
    {
        LeaveRoom();
        _offline.Disconnect();
        if (_connection is { } connection)
        {
            _connection = null;
            connection.Close();
            Notify(static target => target.OnDisconnected(DisconnectCause.ByClientLogic));
        }
    }

    public void JoinOrCreateRoom(string name, RoomOptions options)
    {
        if (OfflineMode)
        {
            _offline.JoinOrCreateRoom(name, options);
        }
        else
        {
            Enter(RoomRequest.JoinOrCreate, name, options.MaxPlayers);
        }
    }

    public void JoinRoom(string name)
    {
        if (OfflineMode)
        {
            _offline.JoinRoom(name);
        }
        else
        {
            Enter(RoomRequest.Join, name, 0);
        }
    }

    public void JoinRandomRoom() => _offline.JoinRandomRoom();

    public void LeaveRoom()
    {
        if (OfflineMode)
        {
            _offline.LeaveRoom();
            return;
        }

        var wasInside = InRoom;
        if (wasInside || _isJoining)
        {
            Send(Begin(RoomRequest.Leave));
        }

        ForgetRoom();
        if (wasInside)
        {
            Notify(static target => target.OnLeftRoom());
        }
    }

    /// <summary>
    /// Called when a scene has been unloaded. Offline, drops waiting events, because they come from that scene. Online,
    /// waiting events are kept, because they may be meant for the next scene.
    /// </summary>
    public void OnSceneUnloaded() => _offline.ForgetHeldBack();

    public void SetMaxPlayers(int count)
    {
        if (!OfflineMode && InRoom)
        {
            var frame = Begin(RoomRequest.MaxPlayers);
            frame.Put((byte)count);
            Send(frame);
        }
    }

    public void SetPlayerProperty(string key, object value)
    {
        LocalPlayer.SetProperty(key, value);
        if (_connection != null)
        {
            var frame = Begin(RoomRequest.PlayerProperty);
            frame.Put(key);
            frame.PutValue(value);
            Send(frame);
        }
    }

    public void LoadSceneForAll(string scene)
    {
        if (OfflineMode)
        {
            _offline.LoadSceneForAll(scene);
        }
        else if (InRoom)
        {
            // Even the master loads the scene only when the server's message arrives, because events that arrive before
            // it still belong to the old scene.
            var frame = Begin(RoomRequest.Scene);
            frame.Put(scene);
            Send(frame);
        }
    }

    public void Raise(byte code, object? content, ReceiverOptions options)
    {
        if (OfflineMode || !InRoom)
        {
            _offline.Raise(code, content, options);
            return;
        }

        var frame = Begin(RoomRequest.Raise);
        frame.Put(code);
        frame.Put((byte)options.Receivers);
        frame.Put(options.InterestGroup);
        frame.Put(Payloads.Encode(content));
        if (frame.Length > RoomProtocol.LongestFrame)
        {
            Log.Error($"#{NetworkUtils.Tag}# Event {code} wasn't sent: {frame.Length} bytes are too many");
            return;
        }

        Send(frame);
    }

    public void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable)
    {
        if (OfflineMode)
        {
            _offline.SetInterestGroups(disable, enable);
            return;
        }

        foreach (var group in disable)
        {
            _groups &= (byte)~(1 << group);
        }

        foreach (var group in enable)
        {
            _groups |= (byte)(1 << group);
        }

        var frame = Begin(RoomRequest.Groups);
        frame.Put(_groups);
        Send(frame);
    }

    public void AddCallbackTarget(IRoomEvents target)
    {
        _offline.AddCallbackTarget(target);
        if (!_targets.Contains(target))
        {
            _targets.Add(target);
        }
    }

    public void RemoveCallbackTarget(IRoomEvents target)
    {
        _offline.RemoveCallbackTarget(target);
        _targets.Remove(target);
    }

    public void Dispose()
    {
        _pump.Dispose();
        _targets.Clear();
        Disconnect();
    }

    private RoomConnection Open(RoomDoor door)
    {
        var hello = new NetDataWriter();
        hello.Put(RoomProtocol.Version);
        hello.Put(AppId);
        hello.Put(GameVersion);
        hello.Put(door.Uid);
        hello.Put(door.Key);
        hello.Put(LocalPlayer.UserId);
        return new RoomConnection(door, hello, RoomProtocol.GetTimeout(DisconnectTimeout), KeepAliveInBackground, _clock, _network)
        {
            PauseBetweenAttempts = PauseBetweenAttempts,
        };
    }

    private async Task Measure(RoomRegion region, Action<RoomRegion> onDone)
    {
        if (_findDoor() is { } door)
        {
            var connection = Open(door);
            await Core.Time.Waits.WaitForCondition(() => connection.IsReady || connection.Cause != DisconnectCause.None);
            if (connection.IsReady)
            {
                _regionPing = connection.Trip;
                region = region with { Ping = _regionPing };
            }

            connection.Close();
        }

        onDone(region);
    }

    private void Enter(RoomRequest request, string name, int maxPlayers)
    {
        _isCreating = request == RoomRequest.JoinOrCreate;
        if (InRoom || _connection is not { IsReady: true })
        {
            Refuse(RoomRefusal.BadRequest, InRoom ? "Already in a room" : "No connection");
            return;
        }

        // Give each attempt to enter a room its own number. The server repeats the number in its messages, so that late
        // messages about an earlier room can be ignored.
        _isJoining = true;
        _stay++;
        var frame = Begin(request);
        frame.Put(_stay);
        frame.Put(name);
        frame.Put((byte)maxPlayers);
        Send(frame);
    }

    private void Refuse(RoomRefusal code, string text)
    {
        if (_isCreating)
        {
            Notify(target => target.OnCreateRoomFailed((int)code, text));
        }
        else
        {
            Notify(target => target.OnJoinRoomFailed((int)code, text));
        }
    }

    private void ForgetRoom()
    {
        _isJoining = false;
        _players.Clear();
        _members.Clear();
        _groups = 0;
        _loading = null;
        LocalPlayer.IsMasterClient = false;
    }

    private NetDataWriter Begin(RoomRequest request)
    {
        _writer.Reset();
        _writer.Put((byte)request);
        return _writer;
    }

    private void Send(NetDataWriter frame) => _connection?.Send(frame);

    private void Notify(Action<IRoomEvents> tell)
    {
        foreach (var target in _targets.ToArray())
        {
            tell(target);
        }
    }
}
