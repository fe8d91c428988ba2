using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation.Container;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>Common part of the room managers for all modes.</summary>
public abstract class PhotonManagerBase(
    Storage storage, UserInfo userInfo, Slot<ClientIdentity> identity, BattleTimeManager timeManager, RoomMessageGate gate,
    IRoomClient client)
    : IPhotonManager, IRoomEvents, IInitializable, IDisposable
{
    private const string AppId = "kesh";
    private const float SecondsBetweenAttempts = 0.5f;

    private int _connectAttempts;
    private bool _hasJoined;
    private IDisposable? _subscription;
    private CancellationTokenSource _stopped = new();

    /// <summary>The current room with its seats. The battle context uses the same object.</summary>
    protected EsrvRoomInfo Room { get; private set; } = new();

    /// <summary>Cancelled when <see cref="Stop"/> is called.</summary>
    protected CancellationToken Stopped => _stopped.Token;

    protected IRoomClient Client => client;

    protected GameSettings Settings => storage.GameSettings;

    /// <summary>Text that is added to log messages about entering the room.</summary>
    protected virtual string RoomForLog => "";

    /// <summary>Maximum number of members in a new room.</summary>
    protected abstract int MaxPlayers { get; }

    public virtual void Initialize() => _subscription = Streams.Subscribe(SyncEvent.BattleReset, gate.Reopen);

    public void StartOnline(EsrvRoomInfo room)
    {
        _ = Stop();
        Prepare(room);
        Client.Connect(room.Region);
    }

    public void StartOffline(EsrvRoomInfo room) => EnterOffline(room).Forget("#pve# Entering a room of one's own");

    public virtual Task Stop()
    {
        timeManager.Reset();
        _stopped.Cancel();
        _stopped = new CancellationTokenSource();
        NetworkUtils.Stop(this);
        return Waits.WaitPhotonDisconnect();
    }

    public virtual void Dispose()
    {
        _subscription?.Dispose();
        Stop().Forget("#photon# Leaving the room");
    }

    public void OnConnectedToMaster()
    {
        NetworkUtils.Log("OnConnectedToMaster");
        Client.SetPlayerProperty(RoomProperties.UserId, userInfo.Id.Value);
        if (Client.OfflineMode)
        {
            Client.JoinRandomRoom();
        }
        else
        {
            JoinOrCreate();
        }
    }

    public void OnConnected() => NetworkUtils.Log("OnConnected");

    public void OnRegionListReceived() => NetworkUtils.Log("OnRegionListReceived");

    public void OnDisconnected(DisconnectCause cause)
    {
        NetworkUtils.Log($"OnDisconnected {cause}");
        if (_hasJoined || cause is DisconnectCause.None or DisconnectCause.ByClientLogic)
        {
            Streams.Raise(UiEvent.PhotonDisconnected, cause);
        }
        else
        {
            // The client couldn't enter the room, for example because its network blocks such connections. No battle
            // was interrupted, so report that none could start.
            OnMatchingError($"No way into the room: {cause}");
        }
    }

    public void OnCreatedRoom()
    {
        NetworkUtils.Log($"OnCreatedRoom{RoomForLog}");
        TakeSeat();
        OnCreated();
    }

    public void OnJoinedRoom()
    {
        NetworkUtils.Log($"OnJoinedRoom{RoomForLog}");
        _hasJoined = true;
        if (!Room.IsRestart)
        {
            timeManager.Sync();
        }

        TakeSeat();
        OnJoined();
    }

    public void OnCreateRoomFailed(int code, string message) => Retry("OnCreateRoomFailed", code, message, JoinOrCreate);

    public void OnJoinRoomFailed(int code, string message) =>
        Retry("OnJoinRoomFailed", code, message, () => Client.JoinRoom(Room.RoomId));

    public void OnLeftRoom() => NetworkUtils.Log("OnLeftRoom");

    public virtual void OnPlayerLeftRoom(RoomPlayer player) => Streams.Raise(ServerEvent.PlayerLeftRoom, player.UserId);

    public virtual void OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed) =>
        NetworkUtils.Log($"OnRoomPropertiesUpdate:{List(changed)}");

    public void OnEvent(RoomMessage message) => NetworkUtils.RoutePhotonEvent(message, gate.Admits);

    protected static string List(IReadOnlyDictionary<string, object> changed) =>
        string.Concat(changed.Select(static pair => $"\n  {pair.Key}: {pair.Value}"));

    /// <summary>Called when no battle could start in the room and the client has disconnected.</summary>
    protected abstract void OnMatchingFailed();

    protected void OnMatchingError(string message)
    {
        NetworkUtils.Log($"OnMatchingError: {message}");
        GiveUp().Forget("#photon# Leaving the room");
    }

    protected virtual void OnCreated()
    {
    }

    protected virtual void OnJoined()
    {
    }

    /// <summary>Called before the client enters a room.</summary>
    protected virtual void Prepare(EsrvRoomInfo room)
    {
        if (!room.IsRestart)
        {
            DataFactory.Reset();
        }

        (Room, _hasJoined) = (room, false);
        _connectAttempts = Settings.JoinAttemptsLimit;

        // Drop messages left over from the previous room. They would be checked against the seats of the new one.
        NetworkUtils.ForgetReceived();
        gate.Open(room);
        NetworkUtils.Setup(AppId, identity.Value?.Build ?? "");
        (Client.KeepAliveInBackground, Client.DisconnectTimeout) = (Settings.KeepAliveInBackground, Settings.DisconnectTimeout);
        Client.AddCallbackTarget(this);
    }

    protected virtual void JoinOrCreate() => Client.JoinOrCreateRoom(Room.RoomId, new RoomOptions(MaxPlayers));

    /// <summary>Enters the room again after a moment, or gives up after the last attempt.</summary>
    /// <param name="what">Name of the notification that reported the failure.</param>
    protected virtual void Retry(string what, int code, string message, Action attempt)
    {
        _connectAttempts--;
        NetworkUtils.Log($"{what}, joinAttempts {_connectAttempts}, returnCode {code}, message {message}");
        if (_connectAttempts <= 0)
        {
            OnMatchingError($"{what} connectAttempts == 0, returnCode: {code}, message: {message}");
            return;
        }

        RetryLater(attempt, Stopped).Forget("#photon# Entering the room again");
    }

    private static async Task RetryLater(Action attempt, CancellationToken stopped)
    {
        await Waits.WaitSecondsRealtime(SecondsBetweenAttempts, stopped);
        attempt();
    }

    private async Task GiveUp()
    {
        var stopping = Stop();
        var nextStay = Stopped;
        await stopping;

        // Report the failure only if the player hasn't started another battle meanwhile.
        if (!nextStay.IsCancellationRequested)
        {
            OnMatchingFailed();
        }
    }

    private async Task EnterOffline(EsrvRoomInfo room)
    {
        var now = timeManager.Timestamp;
        if (Client.InRoom || Client.IsConnected || Client.OfflineMode)
        {
            _ = Stop();
        }

        // Don't wait if the client is already disconnected. A battle that continues offline needs its new room at once.
        var stopped = Stopped;
        while (Client.IsConnected)
        {
            Log.Info($"#pve# {GetType().Name} disconnecting...");
            await Waits.WaitOneFrame(stopped);
        }

        Log.Info($"#pve# {GetType().Name} success!");
        Prepare(room);
        if (room.IsRestart)
        {
            timeManager.GoOnOffline(now);
        }
        else
        {
            timeManager.SyncOffline();
        }

        Client.StartOfflineMode();
    }

    private void TakeSeat()
    {
        if (Room.FindSeat(userInfo.Id.Value) is { } seat)
        {
            NetworkUtils.SetInterestGroups(seat.TeamId, seat.Order);
        }
    }
}
