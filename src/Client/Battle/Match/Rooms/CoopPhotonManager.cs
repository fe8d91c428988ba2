using System.Text.Json;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation.Container;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// Manages the rooms of co-op battles. After half of the waiting time, the master gives the empty seats to bots.
/// Players whose battle still hasn't started at the end of the waiting time go home.
/// </summary>
public sealed class CoopPhotonManager(
    Storage storage, UserInfo userInfo, Slot<ClientIdentity> identity, BattleTimeManager timeManager, RoomMessageGate gate,
    IRoomClient client)
    : PhotonManagerBase(storage, userInfo, identity, timeManager, gate, client), IRoomEvents, ITickable
{
    /// <summary>First of the player ids for bots whose seats have no id yet.</summary>
    private const int FirstFakeUserId = 2147482647;

    private readonly UserInfo _userInfo = userInfo;
    private IDisposable? _subscription;
    private float _roomWaitingTimer = -1f;
    private float _masterRoomWaitingTimer = -1f;

    /// <summary>Whether this client is the master of a room whose battle hasn't started yet.</summary>
    private bool IsMasterWaiting => Client.IsMasterClient && _roomWaitingTimer > 0f;

    protected override string RoomForLog => $": {Room.RoomId}";

    protected override int MaxPlayers => Room.AlivePlayersCount;

    public override void Initialize()
    {
        base.Initialize();
        _subscription = Streams.Subscribe<UpdateRoomInfoData>(NetGlobalEvent.UpdateRoomInfo, data =>
        {
            // Change the existing room, because the battle context uses the same object.
            Room.FillPlayers(data.Info);
            NetworkUtils.Log($"Updated RoomInfo = {UpdateRoomInfoData.Create(Room)}");
            TryLoadGameplay();
            FillSeats();
        });
    }

    public override Task Stop()
    {
        StopTimers();
        return base.Stop();
    }

    public override void Dispose()
    {
        _subscription?.Dispose();
        base.Dispose();
    }

    public void Tick()
    {
        if (_masterRoomWaitingTimer.IsTimerComplete())
        {
            CloseRoom();
        }

        if (_roomWaitingTimer.IsTimerComplete())
        {
            OnMatchingError("_roomWaitingTimer in complete");
        }
    }

    public void OnPlayerEnteredRoom(RoomPlayer player)
    {
        NetworkUtils.Log($"OnPlayerEnteredRoom: {GetUid(player)}");
        LogConnected();
        TryLoadGameplay();
    }

    public override void OnPlayerLeftRoom(RoomPlayer player)
    {
        NetworkUtils.Log($"OnPlayerLeftRoom userId: {GetUid(player)}");
        if (_masterRoomWaitingTimer > 0f)
        {
            LogConnected();
        }

        base.OnPlayerLeftRoom(player);
    }

    public void OnPlayerPropertiesUpdate(RoomPlayer player, IReadOnlyDictionary<string, object> changed) =>
        NetworkUtils.Log($"OnPlayerPropertiesUpdate userId: {GetUid(player)} ({player.UserId}) :{List(changed)}");

    public override void OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed)
    {
        base.OnRoomPropertiesUpdate(changed);
        if (changed.ContainsKey(RoomProperties.Scene))
        {
            StopTimers();
        }
    }

    public void OnMasterClientSwitched(RoomPlayer master)
    {
        NetworkUtils.Log($"OnMasterClientSwitched userId: {GetUid(master)}");
        Streams.Raise(ServerEvent.MasterSwitched, master.UserId);
        if (master == Client.LocalPlayer)
        {
            Streams.Raise(ServerEvent.ClientBecomeMaster);
            if (_masterRoomWaitingTimer <= 0f)
            {
                // The previous master may have left before it gave the empty seats to bots.
                CloseRoom();
            }
        }
    }

    protected override void Prepare(EsrvRoomInfo room)
    {
        base.Prepare(room);
        if (!room.IsRestart)
        {
            _roomWaitingTimer = Settings.RoomWaitingTime;
            _masterRoomWaitingTimer = Settings.RoomWaitingTime * 0.5f;
        }
    }

    protected override void JoinOrCreate()
    {
        NetworkUtils.Log($"JoinOrCreate{RoomForLog}");
        base.JoinOrCreate();
    }

    protected override void OnJoined() => TryLoadGameplay();

    protected override void OnMatchingFailed() => Streams.Raise(UiEvent.CoopMatchingError);

    protected override void Retry(string what, int code, string message, Action attempt)
    {
        NetworkUtils.Log($"{what}: #{code}, {message}");
        base.Retry(what, code, message, attempt);
    }

    private static object? GetUid(RoomPlayer player) => player.Properties.GetValueOrDefault(RoomProperties.UserId);

    private void LogConnected() => Log.Info($"_connectedUserIds = {JsonSerializer.Serialize(Client.Players.Select(GetUid))}");

    /// <summary>Returns the seats that belong neither to a bot nor to a player in the room.</summary>
    private IEnumerable<RoomPlayerInfo> FindEmptySeats(EsrvRoomInfo room)
    {
        var present = Client.Players.Select(GetUid).ToHashSet();
        return room.Players.Where(seat => seat.BotId == 0 && !present.Contains(seat.UserId));
    }

    private void TryLoadGameplay()
    {
        // When the room is full, only the master stops its timers. The others' timers run until the battle's scene is
        // announced, because the master may leave before that.
        if (IsMasterWaiting && !FindEmptySeats(Room).Any())
        {
            StopTimers();
            Streams.Raise(UiEvent.LoadCoreGameplay);
        }
    }

    /// <summary>
    /// If this client is the master, lets no more players in and sends the unchanged seats to all clients, including
    /// itself. When they arrive, it knows everybody who came in time. It fills no seats before that, because a player
    /// may just be entering.
    /// </summary>
    private void CloseRoom()
    {
        if (IsMasterWaiting)
        {
            Client.SetMaxPlayers(1);
            Streams.Raise(NetGlobalEvent.UpdateRoomInfo, UpdateRoomInfoData.Create(Room));
        }
    }

    /// <summary>
    /// If this client is the master, gives the empty seats to its own bot, with its own castle level. All clients,
    /// including the master, receive the new seats through the room. If a player has left by then, this is repeated.
    /// </summary>
    private void FillSeats()
    {
        if (!IsMasterWaiting)
        {
            return;
        }

        var filled = Room.Clone();
        var nextId = FirstFakeUserId;
        foreach (var seat in FindEmptySeats(filled))
        {
            seat.UserId = seat.UserId > 0 ? seat.UserId : nextId++;
            seat.BotId = _userInfo.BotId.Value;
            seat.CastleLevel = _userInfo.CastleLevel.Value;
        }

        var data = UpdateRoomInfoData.Create(filled);
        NetworkUtils.Log($"Modified RoomInfo = {data}");
        Streams.Raise(NetGlobalEvent.UpdateRoomInfo, data);
    }

    private void StopTimers() => _roomWaitingTimer = _masterRoomWaitingTimer = -1f;
}
