/*
 * Plays the server's part for a single player, and calls the registered targets directly, before
 * the calling method returns. StartOfflineMode comes first, then JoinRandomRoom or
 * JoinOrCreateRoom opens the room, and LeaveRoom and Disconnect undo these steps. Raise puts each
 * event into a queue that DeliverEvents empties to the targets, but while a scene is loading, the
 * queue is kept until the load ends.
 */
using Kesh.Runtime;

namespace Kesh.Core.Rooms;

/// <summary>
/// A room with only this client in it. Messages are encoded and decoded as in a room on the server, but there is no
/// connection. Calls that need one fail at once.
/// </summary>
/// <param name="clock">Measures real time; null to use the clock of the thread's loop.</param>
/// <param name="localPlayer">The player who uses this client; null to create a new player.</param>
public sealed class OfflineRoomClient(FrameClock? clock = null, RoomPlayer? localPlayer = null) : IRoomClient
{
    private const int NoConnection = -1;

    private readonly List<IRoomEvents> _targets = [];
    private readonly HashSet<byte> _groups = [];
    private readonly Queue<RoomMessage> _heldBack = [];
    private double _startTime;
    /// <summary>
    /// A count and not a flag, because loads can overlap. Events flow again when the last one has
    /// ended.
    /// </summary>
    private int _scenesLoading;

    public string AppId { get; set; } = "";

    public string GameVersion { get; set; } = "";

    public float KeepAliveInBackground { get; set; }

    public int DisconnectTimeout { get; set; }

    public bool IsConnected => false;

    public bool InRoom { get; private set; }

    public bool OfflineMode { get; private set; }

    public bool IsMasterClient => InRoom;

    public RoomPlayer LocalPlayer { get; } = localPlayer ?? new RoomPlayer(Guid.NewGuid().ToString("N"));

    public IReadOnlyList<RoomPlayer> Players => InRoom ? [LocalPlayer] : [];

    /// <summary>
    /// Starts at 1, since 0 means that the offline mode is off. After 2.5 seconds, the value is
    /// 2501.
    /// </summary>
    public int ServerTimestamp => OfflineMode ? 1 + (int)((Now - _startTime) * 1000.0) : 0;

    public int RoundTripTime => 0;

    public IReadOnlyList<RoomRegion> Regions => [];

    public RoomPayloads Payloads { get; } = new();

    public Func<string, Task>? SceneLoader { get; set; }

    public IReadOnlyCollection<byte> InterestGroups => _groups;

    private double Now => (clock ?? FrameLoop.Current.Clock).RealTime;

    public void Connect(string region) => Notify(static target => target.OnDisconnected(DisconnectCause.Exception));

    public void ConnectToBestRegion() => Connect("");

    public void ForgetBestRegion()
    {
    }

    /// <summary>
    /// Nothing is measured, so the region's ping stays as it was.
    /// </summary>
    public void PingRegion(RoomRegion region, Action<RoomRegion> onDone) => onDone(region);

    public void StartOfflineMode()
    {
        if (!OfflineMode)
        {
            // Set before the notification, so that a target can create a room from within
            // OnConnectedToMaster.
            OfflineMode = true;
            _startTime = Now;
            Notify(static target => target.OnConnectedToMaster());
        }
    }

    public void Disconnect()
    {
        // Comes first so that targets hear OnLeftRoom before OnDisconnected. Outside a room, it
        // does nothing.
        LeaveRoom();
        if (OfflineMode)
        {
            OfflineMode = false;
            Notify(static target => target.OnDisconnected(DisconnectCause.ByClientLogic));
        }
    }

    /// <summary>
    /// The name and the options have no effect, because no one else can look for the room.
    /// </summary>
    public void JoinOrCreateRoom(string name, RoomOptions options) => JoinRandomRoom();

    public void JoinRoom(string name) =>
        Notify(static target => target.OnJoinRoomFailed(NoConnection, "There are no other rooms offline"));

    public void JoinRandomRoom()
    {
        if (!OfflineMode || InRoom)
        {
            Notify(target => target.OnCreateRoomFailed(NoConnection, InRoom ? "Already in a room" : "No connection"));
            return;
        }

        // Both flags change before the callbacks, which may already raise events or ask who the
        // master is.
        InRoom = LocalPlayer.IsMasterClient = true;
        Notify(static target => target.OnCreatedRoom());
        Notify(static target => target.OnJoinedRoom());
    }

    public void LeaveRoom()
    {
        if (InRoom)
        {
            InRoom = LocalPlayer.IsMasterClient = false;
            _groups.Clear();
            // Otherwise, events held back in this room would be delivered in the next one.
            _heldBack.Clear();
            Notify(static target => target.OnLeftRoom());
        }
    }

    /// <summary>
    /// Drops the events of the previous scene, because they aren't meant for the scene that is being loaded.
    /// </summary>
    public void ForgetHeldBack()
    {
        _heldBack.Clear();
        // The queue in NetworkUtils is shared by all clients, so this one empties it only while
        // its offline mode is on.
        if (OfflineMode)
        {
            NetworkUtils.ForgetReceived();
        }
    }

    public void SetMaxPlayers(int count)
    {
    }

    public void SetPlayerProperty(string key, object value) => LocalPlayer.SetProperty(key, value);

    public void LoadSceneForAll(string scene)
    {
        var changed = new Dictionary<string, object> { [RoomProperties.Scene] = scene };
        Notify(target => target.OnRoomPropertiesUpdate(changed));
        // Runs up to the loader's first wait before returning, so events raised after this call
        // are held back if the scene is still loading.
        LoadScene(scene).Forget($"#{NetworkUtils.Tag}# Loading the scene {scene}");
    }

    public void Raise(byte code, object? content, ReceiverOptions options)
    {
        if (!InRoom)
        {
            NetworkUtils.Log($"Event {code} wasn't sent: there is no room");
            return;
        }

        // Encode and decode the content, because the sender may change the original object later.
        if (options.Receivers == Receivers.Others || !Payloads.TryDecode(Payloads.Encode(content), out var received))
        {
            // In a room of one, Others reaches nobody, while All and MasterClient both mean this
            // client. Content that can't be decoded ends here too.
            return;
        }

        // Goes through the queue even if no scene is loading, so that it can't overtake older
        // events.
        _heldBack.Enqueue(new RoomMessage(code, received, LocalPlayer.UserId, IsFromMaster: true, LocalPlayer.Uid, ServerTimestamp));
        DeliverEvents();
    }

    public void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable)
    {
        foreach (var group in disable)
        {
            _groups.Remove(group);
        }

        foreach (var group in enable)
        {
            _groups.Add(group);
        }
    }

    public void AddCallbackTarget(IRoomEvents target)
    {
        if (!_targets.Contains(target))
        {
            _targets.Add(target);
        }
    }

    public void RemoveCallbackTarget(IRoomEvents target) => _targets.Remove(target);

    private async Task LoadScene(string scene)
    {
        // Without a loader, nothing is counted and events aren't held back.
        if (SceneLoader == null)
        {
            return;
        }

        // Counted before the loader is called, so that events raised by the loader itself already
        // wait.
        _scenesLoading++;
        try
        {
            await SceneLoader(scene);
        }
        finally
        {
            // Also runs if the loader fails. Otherwise, the count would never return to 0 and
            // events would be held back forever.
            _scenesLoading--;
            DeliverEvents();
        }
    }

    private void DeliverEvents()
    {
        // The count is checked before each event, because a target may start loading a scene in
        // OnEvent. The remaining events then wait for that scene.
        while (_scenesLoading == 0 && _heldBack.TryDequeue(out var message))
        {
            Notify(target => target.OnEvent(message));
        }
    }

    private void Notify(Action<IRoomEvents> tell)
    {
        // Iterates over a copy, because targets may add or remove themselves while being called.
        // One that is removed meanwhile still gets this notification.
        foreach (var target in _targets.ToArray())
        {
            tell(target);
        }
    }
}
