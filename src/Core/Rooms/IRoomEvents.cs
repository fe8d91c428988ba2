namespace Kesh.Core.Rooms;

/// <summary>What the room service tells. Whoever wants to know overrides it.</summary>
public interface IRoomEvents
{
    void OnConnected()
    {
    }

    /// <summary>Rooms can be entered now.</summary>
    void OnConnectedToMaster()
    {
    }

    void OnDisconnected(DisconnectCause cause)
    {
    }

    void OnRegionListReceived()
    {
    }

    /// <summary>This client made the room; <see cref="OnJoinedRoom"/> follows.</summary>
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

    /// <summary>If he was the master, <see cref="OnMasterClientSwitched"/> follows.</summary>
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

/// <summary>An event of the room.</summary>
/// <param name="Code">Which one.</param>
/// <param name="Content">An integer, a record or nothing.</param>
/// <param name="SenderId">The user id that the service knows the sender by.</param>
/// <param name="IsFromMaster">Whether he was the master when he sent it; he may have left since.</param>
/// <param name="SenderUid">The game server's number of the player who has logged in there.</param>
/// <param name="SaidAt">Milliseconds of <see cref="IRoomClient.ServerTimestamp"/>: when the service passed it on, however late this game hears it.</param>
public readonly record struct RoomMessage(
    byte Code, object? Content, string SenderId = "", bool IsFromMaster = false, int SenderUid = 0, int SaidAt = 0);

public enum DisconnectCause { None, ByClientLogic, ServerTimeout, ClientTimeout, Exception, Other }
