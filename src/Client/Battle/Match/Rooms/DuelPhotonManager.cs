using Kesh.Client.App.Container;
using Kesh.Client.App.Player;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// The rooms of duels, and of whatever is played offline one against one. Who gets no opponent in time fights a bot.
/// </summary>
public sealed class DuelPhotonManager(
    Storage storage, UserInfo userInfo, Slot<ClientIdentity> identity, BattleTimeManager timeManager, RoomMessageGate gate)
    : PhotonManagerBase(userInfo, identity, timeManager, gate), IRoomEvents, ITickable
{
    private const float SecondsBetweenAttempts = 0.5f;
    private const int Seats = 2;

    private int _connectAttempts;
    private float _opponentConnectTimer = -1f;

    public override void StartOnline(EsrvRoomInfo room)
    {
        _ = Stop();
        Prepare(room);
        Client.Connect(room.Region);
    }

    public override Task Stop()
    {
        _opponentConnectTimer = -1f;
        return base.Stop();
    }

    public void Tick()
    {
        if (_opponentConnectTimer.IsTimerComplete())
        {
            OnMatchingError("opponentConnectTimer complete");
        }
    }

    public override void OnConnectedToMaster()
    {
        NetworkUtils.Log("OnConnectedToMaster");
        if (Client.OfflineMode)
        {
            Client.JoinRandomRoom();
        }
        else
        {
            JoinOrCreate();
        }
    }

    public void OnCreateRoomFailed(int code, string message) => Retry("OnCreateRoomFailed", code, message, JoinOrCreate);

    public void OnJoinRoomFailed(int code, string message) =>
        Retry("OnJoinRoomFailed", code, message, () => Client.JoinRoom(Room.RoomId));

    public void OnPlayerEnteredRoom(RoomPlayer player)
    {
        NetworkUtils.Log("OnPlayerEnteredRoom");
        if (Client.IsMasterClient)
        {
            _opponentConnectTimer = -1f;
            Streams.Raise(UiEvent.LoadCoreGameplay);
        }
    }

    public override void OnPlayerLeftRoom(RoomPlayer player)
    {
        base.OnPlayerLeftRoom(player);
        Client.SetMaxPlayers(1);
    }

    public void OnMasterClientSwitched(RoomPlayer master)
    {
        NetworkUtils.Log("OnMasterClientSwitched");
        Streams.Raise(ServerEvent.ClientBecomeMaster);
        Client.SetMaxPlayers(1);
    }

    protected override void Prepare(EsrvRoomInfo room)
    {
        base.Prepare(room);
        _connectAttempts = storage.GameSettings.JoinAttemptsLimit;
    }

    protected override void OnCreated()
    {
        if (!Client.OfflineMode && Client.IsMasterClient)
        {
            _opponentConnectTimer = storage.GameSettings.RoomWaitingTime;
        }
    }

    protected override void OnJoined()
    {
        if (Client.OfflineMode && !Room.IsRestart)
        {
            Streams.Raise(UiEvent.LoadCoreGameplay);
        }
    }

    private void JoinOrCreate() => Client.JoinOrCreateRoom(Room.RoomId, new RoomOptions(Seats));

    private void Retry(string what, int code, string message, Action attempt)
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

    private void OnMatchingError(string message)
    {
        NetworkUtils.Log($"OnMatchingError: {message}");
        FightBot().Forget("#photon# A bot in place of the opponent");
    }

    private async Task FightBot()
    {
        var stopping = Stop();
        var nextStay = Stopped;
        await stopping;

        // The player may have gone on to something else by himself.
        if (!nextStay.IsCancellationRequested)
        {
            Streams.Raise(UiEvent.StartBotFight, FightMode.Duel);
        }
    }
}
