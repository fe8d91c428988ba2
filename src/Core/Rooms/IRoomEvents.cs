namespace Kesh.Core.Rooms;

/// <summary>Notifications about the room. Implement only those that are needed.</summary>
public interface IRoomEvents
{
    void OnConnected()
    {
    }

    /// <summary>Called when rooms can be created and joined.</summary>
    void OnConnectedToMaster()
    {
    }

    void OnDisconnected(DisconnectCause cause)
    {
    }

    void OnRegionListReceived()
    {
    }

    /// <summary>Called when this client has created the room. <see cref="OnJoinedRoom"/> follows.</summary>
    void OnCreatedRoom()
    {
    }

    void OnCreateRoomFailed(int code, string message)
    {
    }

    void OnJoinedRoom()
    {
    }

    void OnJoinRoomFailed(int code, string message)
    {
    }

    void OnLeftRoom()
    {
    }

    void OnPlayerEnteredRoom(RoomPlayer player)
    {
    }

    /// <summary>
    /// Called when a player has left. If they were the master, <see cref="OnMasterClientSwitched"/> follows.
    /// </summary>
    void OnPlayerLeftRoom(RoomPlayer player)
    {
    }

    void OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed)
    {
    }

    void OnPlayerPropertiesUpdate(RoomPlayer player, IReadOnlyDictionary<string, object> changed)
    {
    }

    void OnMasterClientSwitched(RoomPlayer master)
    {
    }

    void OnEvent(RoomMessage message)
    {
    }
}

/// <summary>An event that was received from the room.</summary>
/// <param name="Code">The event's numeric value, such as that of a <see cref="Events.NetGlobalEvent"/>.</param>
/// <param name="Content">An integer, a record or null.</param>
/// <param name="SenderId">The sender's user id in the room.</param>
/// <param name="IsFromMaster">
/// Whether the sender was the master when the server relayed the event. They may have left since.
/// </param>
/// <param name="SenderUid">The sender's player id on the game's server.</param>
/// <param name="SaidAt">
/// Value of <see cref="IRoomClient.ServerTimestamp"/> when the server relayed the event. This client may process it
/// much later.
/// </param>
public readonly record struct RoomMessage(
    byte Code, object? Content, string SenderId = "", bool IsFromMaster = false, int SenderUid = 0, int SaidAt = 0);

public enum DisconnectCause { None, ByClientLogic, ServerTimeout, ClientTimeout, Exception, Other }
