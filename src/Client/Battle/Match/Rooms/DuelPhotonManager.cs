using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rounds;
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
/// Manages the rooms of duels and adventure runs. If no opponent joins a duel in time, the player fights a bot.
/// </summary>
public sealed class DuelPhotonManager(
    Storage storage, UserInfo userInfo, Slot<ClientIdentity> identity, BattleTimeManager timeManager, RoomMessageGate gate,
    IRoomClient client)
    : PhotonManagerBase(storage, userInfo, identity, timeManager, gate, client), IRoomEvents, ITickable
{
    private float _opponentConnectTimer = -1f;

    protected override int MaxPlayers => 2;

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

    public void OnPlayerEnteredRoom(RoomPlayer player)
    {
        NetworkUtils.Log("OnPlayerEnteredRoom");
        if (Client.IsMasterClient)
        {
            _opponentConnectTimer = -1f;
            Streams.Raise(UiEvent.LoadCoreGameplay);
        }
    }

    public void OnPlayerPropertiesUpdate(RoomPlayer player, IReadOnlyDictionary<string, object> changed) =>
        NetworkUtils.Log($"OnPlayerPropertiesUpdate ({player.UserId}) :{List(changed)}");

    public override void OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed)
    {
        base.OnRoomPropertiesUpdate(changed);
        if (changed.ContainsKey(RoomProperties.Scene))
        {
            _opponentConnectTimer = -1f;
        }
    }

    public override void OnPlayerLeftRoom(RoomPlayer player)
    {
        NetworkUtils.Log("OnPlayerLeftRoom");
        base.OnPlayerLeftRoom(player);
        Client.SetMaxPlayers(1);
    }

    public void OnMasterClientSwitched(RoomPlayer master)
    {
        NetworkUtils.Log("OnMasterClientSwitched");
        Streams.Raise(ServerEvent.ClientBecomeMaster);
        Client.SetMaxPlayers(1);
    }

    /// <summary>
    /// Online, starts a timer, because the other player may never come. Offline, loads the battle's scene unless it is
    /// already loaded.
    /// </summary>
    protected override void OnJoined()
    {
        if (!Client.OfflineMode)
        {
            // On a bad line, messages between the players take longer, so wait longer.
            _opponentConnectTimer = Settings.RoomWaitingTime + LineDelay.GetLongest(Client);
        }
        else if (!Room.IsRestart)
        {
            Streams.Raise(UiEvent.LoadCoreGameplay);
        }
    }

    protected override void OnMatchingFailed() => Streams.Raise(UiEvent.StartBotFight, FightMode.Duel);
}
