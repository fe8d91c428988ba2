/*
 * Implements the game's room interface on top of a line that carries tagged arrays such as "join"
 * or "event". While the wrapped client is in offline mode, joining, leaving and raising go
 * straight to it; otherwise they become messages on the line. Answers come back through Pump,
 * which hands one notice at a time to Take, and Take updates the players and the master before it
 * tells the registered targets. The wrapped client still owns the local player, the payload
 * encoding and the scene loader in both modes. Leaving, disconnecting and losing the line all end
 * in Forget, which clears what belonged to the room.
 */
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Room client that connects to the rooms over an <see cref="IRoomLine"/>, which a test can slow down or cut. Offline
/// battles use the game's own room client instead.
/// </summary>
public sealed class LineRoomClient(IRoomClient own, IRoomLine line, Func<int> findUid, Func<double> now) : IRoomClient
{
    private const string Region = "us";

    private readonly List<IRoomEvents> _targets = [];
    private readonly List<RoomPlayer> _players = [];
    private double _start;
    /// <summary>
    /// True from the request to join until the answer or until the room is left. A "joined" notice
    /// that arrives at another time is ignored.
    /// </summary>
    private bool _isJoining;
    private bool _isWelcome;
    /// <summary>
    /// Interest groups as bits: group 3 is the bit with the value 8, so groups 0 to 7 fit.
    /// </summary>
    private byte _groups;
    /// <summary>
    /// The latest scene load. Pump takes no notice from the line until it has completed.
    /// </summary>
    private Task? _loading;

    /// <summary>
    /// Called before an event is sent to the room. May change the event's content. If it returns false, the event isn't
    /// sent.
    /// </summary>
    public Func<byte, object?, bool> MaySay { get; set; } = static (_, _) => true;

    /// <summary>
    /// Additional time that a battle takes to load, in seconds. Makes this game slower than the others.
    /// </summary>
    public float LoadSeconds { get; set; }

    public string AppId { get => own.AppId; set => own.AppId = value; }

    public string GameVersion { get => own.GameVersion; set => own.GameVersion = value; }

    public float KeepAliveInBackground { get; set; }

    public int DisconnectTimeout { get; set; }

    public bool IsConnected { get; private set; }

    public bool InRoom => own.InRoom || _players.Count > 0;

    public bool OfflineMode => own.OfflineMode;

    public bool IsMasterClient => LocalPlayer.IsMasterClient;

    public RoomPlayer LocalPlayer => own.LocalPlayer;

    public IReadOnlyList<RoomPlayer> Players => OfflineMode ? own.Players : _players;

    /// <summary>
    /// Milliseconds since _start plus one: 2.5 seconds give 2501. The added one keeps the starting
    /// moment apart from 0, which means that no welcome has arrived yet.
    /// </summary>
    public int ServerTimestamp => OfflineMode ? own.ServerTimestamp : _isWelcome ? 1 + (int)((now() - _start) * 1000) : 0;

    public int RoundTripTime => IsConnected ? line.RoundTrip : 0;

    public IReadOnlyList<RoomRegion> Regions { get; private set; } = [];

    public RoomPayloads Payloads => own.Payloads;

    public Func<string, Task>? SceneLoader { get => own.SceneLoader; set => own.SceneLoader = value; }

    public void Connect(string region)
    {
        // Leaves any earlier room and connection first. Targets hear OnConnected only once Pump
        // has taken the "welcome" notice, although IsConnected is true at once.
        Disconnect();
        IsConnected = true;
        line.Open();
    }

    public void ConnectToBestRegion() => Connect(Region);

    public void ForgetBestRegion() => Regions = [];

    public void PingRegion(RoomRegion region, Action<RoomRegion> onDone) => onDone(region with { Ping = line.RoundTrip });

    public void StartOfflineMode()
    {
        // Has to come first: in offline mode, LeaveRoom only calls the wrapped client, so "leave"
        // wouldn't go over the line.
        Disconnect();
        own.StartOfflineMode();
    }

    public void Disconnect()
    {
        LeaveRoom();
        own.Disconnect();
        if (IsConnected)
        {
            // Cleared before the targets are told, so a target that calls Disconnect again doesn't
            // cause a second notification.
            IsConnected = _isWelcome = false;
            Notify(static target => target.OnDisconnected(DisconnectCause.ByClientLogic));
        }
    }

    /// <summary>
    /// The options aren't used. The "joined" notice tells whether the room is new.
    /// </summary>
    public void JoinOrCreateRoom(string name, RoomOptions options) => JoinRoom(name);

    public void JoinRoom(string name)
    {
        if (OfflineMode)
        {
            own.JoinRoom(name);
            return;
        }

        _isJoining = true;
        line.Send("join", name, LocalPlayer.UserId, findUid());
    }

    public void JoinRandomRoom() => own.JoinRandomRoom();

    public void LeaveRoom()
    {
        if (OfflineMode)
        {
            own.LeaveRoom();
            return;
        }

        // Must be read before Forget, which empties the player list that InRoom depends on. A join
        // that is still unanswered is also cancelled with "leave", but then OnLeftRoom isn't
        // raised.
        var wasInside = InRoom;
        if (wasInside || _isJoining)
        {
            line.Send("leave");
        }

        Forget();
        if (wasInside)
        {
            Notify(static target => target.OnLeftRoom());
        }
    }

    public void SetMaxPlayers(int count)
    {
    }

    public void SetPlayerProperty(string key, object value) => own.SetPlayerProperty(key, value);

    public void LoadSceneForAll(string scene)
    {
        if (OfflineMode)
        {
            own.LoadSceneForAll(scene);
        }
        else
        {
            line.Send("scene", scene);
        }
    }

    public void Raise(byte code, object? content, ReceiverOptions options)
    {
        if (OfflineMode || !InRoom)
        {
            own.Raise(code, content, options);
        }
        else if (MaySay(code, content))
        {
            line.Send("event", code, (int)options.Receivers, options.InterestGroup, Payloads.Encode(content));
        }
    }

    public void SetInterestGroups(ReadOnlySpan<byte> disable, ReadOnlySpan<byte> enable)
    {
        if (OfflineMode)
        {
            own.SetInterestGroups(disable, enable);
            return;
        }

        // Disabling comes first, so a group in both lists ends up enabled. With groups 1 and 2 set
        // (6), disabling 1 and enabling 3 gives 4, then 12, and the whole mask is sent.
        foreach (var group in disable)
        {
            _groups &= (byte)~(1 << group);
        }

        foreach (var group in enable)
        {
            _groups |= (byte)(1 << group);
        }

        line.Send("groups", _groups);
    }

    public void AddCallbackTarget(IRoomEvents target)
    {
        own.AddCallbackTarget(target);
        // Without this check, a target added twice would get each notice from the line twice.
        if (!_targets.Contains(target))
        {
            _targets.Add(target);
        }
    }

    public void RemoveCallbackTarget(IRoomEvents target)
    {
        own.RemoveCallbackTarget(target);
        _targets.Remove(target);
    }

    /// <summary>
    /// Handles the messages that have arrived. Called in each frame. While a battle is loading, all messages wait.
    /// </summary>
    public void Pump()
    {
        if (IsConnected && !line.IsUp)
        {
            IsConnected = _isWelcome = false;
            Forget();
            Notify(static target => target.OnDisconnected(DisconnectCause.ClientTimeout));
        }

        // The conditions are checked again after each notice, because it may have started a load
        // or led to a disconnect. Receive comes last, so a notice isn't taken off the line while
        // it has to wait.
        while (IsConnected && _loading is null or { IsCompleted: true } && line.Receive() is { } notice)
        {
            Take(notice);
        }
    }

    private void Take(object[] notice)
    {
        switch (notice)
        {
            case ["welcome"]:
                (_isWelcome, _start, Regions) = (true, now(), [new RoomRegion(Region) { Ping = line.RoundTrip }]);
                Notify(static target => target.OnConnected());
                Notify(static target => target.OnRegionListReceived());
                // One of the callbacks above may have disconnected.
                if (IsConnected)
                {
                    Notify(static target => target.OnConnectedToMaster());
                }

                break;
            case ["joined", bool isNew, double start, string master, object[] members, string scene] when _isJoining:
                (_isJoining, _start) = (false, start);
                // Members alternate between user id and uid: four entries make two players.
                for (var i = 0; i < members.Length; i += 2)
                {
                    Add((string)members[i], (int)members[i + 1]);
                }

                SetMaster(master);
                if (isNew)
                {
                    Notify(static target => target.OnCreatedRoom());
                }

                Notify(static target => target.OnJoinedRoom());
                Load(scene);
                break;
            case ["entered", string userId, int uid] when InRoom:
                var newcomer = Add(userId, uid);
                Notify(target => target.OnPlayerEnteredRoom(newcomer));
                break;
            case ["left", string userId, string master] when _players.Find(player => player.UserId == userId) is { } leaver:
                _players.Remove(leaver);
                // Compared before SetMaster overwrites the flags. If the master itself left, no
                // remaining player has the flag, so null differs from the new id and the switch is
                // announced. If another player left, the ids match and nothing is announced.
                var isOther = _players.Find(static player => player.IsMasterClient)?.UserId != master;
                SetMaster(master);
                Notify(target => target.OnPlayerLeftRoom(leaver));
                if (isOther && _players.Find(player => player.UserId == master) is { } successor)
                {
                    Notify(target => target.OnMasterClientSwitched(successor));
                }

                break;
            case ["scene", string scene] when InRoom:
                Load(scene);
                break;
            case ["event", byte code, byte[] content, string sender, bool isFromMaster, int uid, int saidAt] when InRoom:
                // Content that can't be decoded is dropped without telling the targets.
                if (Payloads.TryDecode(content, out var data))
                {
                    Notify(target => target.OnEvent(new RoomMessage(code, data, sender, isFromMaster, uid, saidAt)));
                }

                break;
        }
    }

    private void Load(string scene)
    {
        // An empty name means that the room has no scene to load yet.
        if (scene.Length > 0)
        {
            Notify(target => target.OnRoomPropertiesUpdate(new Dictionary<string, object> { [RoomProperties.Scene] = scene }));
            _loading = LoadSlowly(scene);
            _loading.Forget("Loading a scene");
        }
    }

    private async Task LoadSlowly(string scene)
    {
        if (LoadSeconds > 0)
        {
            await Waits.WaitSeconds(LoadSeconds);
        }

        // SceneLoader must be set before the first scene arrives.
        await SceneLoader!(scene);
    }

    private RoomPlayer Add(string userId, int uid)
    {
        // Reuses the local player's object, so the flag that SetMaster sets on the list also shows
        // in IsMasterClient.
        var player = userId == LocalPlayer.UserId ? LocalPlayer : new RoomPlayer(userId);
        player.SetProperty(RoomProperties.UserId, uid);
        _players.Add(player);
        return player;
    }

    private void SetMaster(string userId) => _players.ForEach(player => player.IsMasterClient = player.UserId == userId);

    private void Forget()
    {
        _isJoining = false;
        _players.Clear();
        _groups = 0;
        // A load that is still running isn't stopped; it only no longer holds back messages.
        _loading = null;
        // The local player's object outlives the room, so clearing the list wouldn't reset its
        // flag.
        LocalPlayer.IsMasterClient = false;
    }

    private void Notify(Action<IRoomEvents> tell)
    {
        // Goes through a copy, because a callback may add or remove targets.
        foreach (var target in _targets.ToArray())
        {
            tell(target);
        }
    }
}
