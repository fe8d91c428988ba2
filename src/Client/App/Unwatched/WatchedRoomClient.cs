using Kesh.Core.Rooms;
using Kesh.Net.Rooms;

namespace Kesh.Client.App.Unwatched;

/// <summary>
/// Wraps the game's room client to find out whether the game is waiting for the rooms' server. Waiting for other
/// players doesn't count.
/// </summary>
public sealed class WatchedRoomClient : IRoomClient, IRoomEvents
{
    private readonly IRoomClient _client;
    private readonly bool _canWait;
    private int _sent;
    private bool _isEntering;
    private bool _isSceneLoading;

    public WatchedRoomClient(IRoomClient client, RoomNetwork network)
    {
        (_client, _canWait) = (client, network.HasThreads);
        client.AddCallbackTarget(this);
    }

    /// <summary>
    /// Whether the game is waiting for the rooms' server. It waits while it joins the server or a room. If it is alone
    /// in a room and no scene is loading, it also waits until its own messages have come back. Always false if the
    /// network is simulated, because nothing arrives there while the game's time stands still.
    /// </summary>
    public bool IsAnswerDue => _canWait && IsConnected && (_isEntering || (IsAlone && _sent > 0 && !_isSceneLoading));

    /// <summary>
    /// Whether to hide from the game that it is the master. It still receives the messages for the master.
    /// </summary>
    public bool ActsAsGuest { get; set; }

    /// <summary>Called before an event is sent to a room. If it returns false, the event isn't sent.</summary>
    public Func<byte, object?, bool> MayRaise { get; set; } = static (_, _) => true;

    public string AppId { get => _client.AppId; set => _client.AppId = value; }

    public string GameVersion { get => _client.GameVersion; set => _client.GameVersion = value; }

    public float KeepAliveInBackground { get => _client.KeepAliveInBackground; set => _client.KeepAliveInBackground = value; }

    public int DisconnectTimeout { get => _client.DisconnectTimeout; set => _client.DisconnectTimeout = value; }

    public bool IsConnected => _client.IsConnected;

    public bool InRoom => _client.InRoom;

    public bool OfflineMode => _client.OfflineMode;

    public bool IsMasterClient => _client.IsMasterClient && !ActsAsGuest;

    public RoomPlayer LocalPlayer => _client.LocalPlayer;

    public IReadOnlyList<RoomPlayer> Players => _client.Players;

    public int ServerTimestamp => _client.ServerTimestamp;

    public int RoundTripTime => _client.RoundTripTime;

    public IReadOnlyList<RoomRegion> Regions => _client.Regions;

    public RoomPayloads Payloads => _client.Payloads;

    public Func<string, Task>? SceneLoader { get => _client.SceneLoader; set => _client.SceneLoader = value; }

    private bool IsAlone => InRoom && Players.Count == 1;

    public void Connect(string region)
    {
        _isEntering = true;
        _client.Connect(region);
    }

    public void ConnectToBestRegion()
    {
        _isEntering = true;
        _client.ConnectToBestRegion();
    }

    public void ForgetBestRegion() => _client.ForgetBestRegion();

    public void PingRegion(RoomRegion region, Action<RoomRegion> onDone) => _client.PingRegion(region, onDone);

    public void StartOfflineMode() => _client.StartOfflineMode();

    public void Disconnect() => _client.Disconnect();

    public void JoinOrCreateRoom(string name, RoomOptions options)
    {
        _isEntering = true;
        _client.JoinOrCreateRoom(name, options);
    }

    public void JoinRoom(string name)
    {
        _isEntering = true;
        _client.JoinRoom(name);
    }

    public void JoinRandomRoom() => _client.JoinRandomRoom();

    public void LeaveRoom()
    {
        _isEntering = false;
        _client.LeaveRoom();
    }

    public void SetMaxPlayers(int count) => _client.SetMaxPlayers(count);

    public void SetPlayerProperty(string key, object value) => _client.SetPlayerProperty(key, value);

    public void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable) => _client.SetInterestGroups(disable, enable);

    public void AddCallbackTarget(IRoomEvents target) => _client.AddCallbackTarget(target);

    public void RemoveCallbackTarget(IRoomEvents target) => _client.RemoveCallbackTarget(target);

    public void LoadSceneForAll(string scene)
    {
        Count();
        _client.LoadSceneForAll(scene);
    }

    public void Raise(byte code, object? content, ReceiverOptions options)
    {
        if (InRoom && !OfflineMode && !MayRaise(code, content))
        {
            return;
        }

        if (options is { Receivers: not Receivers.Others, InterestGroup: 0 })
        {
            Count();
        }

        _client.Raise(code, content, options);
    }

    void IRoomEvents.OnConnected() => _isEntering = false;

    void IRoomEvents.OnDisconnected(DisconnectCause cause) => _isEntering = false;

    void IRoomEvents.OnCreateRoomFailed(int code, string message) => _isEntering = false;

    void IRoomEvents.OnJoinRoomFailed(int code, string message) => _isEntering = false;

    void IRoomEvents.OnJoinedRoom() => (_isEntering, _sent, _isSceneLoading) = (false, 0, false);

    void IRoomEvents.OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed)
    {
        Hear();
        _isSceneLoading = true;
    }

    // The room client holds messages back while a scene is loading. So if one arrives, the scene is ready.
    void IRoomEvents.OnEvent(RoomMessage message)
    {
        Hear();
        _isSceneLoading = false;
    }

    private void Count() => _sent += IsAlone ? 1 : 0;

    /// <summary>
    /// Subtracts a received message from the number of sent ones. This stops at 0, because messages that were sent
    /// while other players were in the room weren't counted.
    /// </summary>
    private void Hear() => _sent = Math.Max(0, _sent - 1);
}
