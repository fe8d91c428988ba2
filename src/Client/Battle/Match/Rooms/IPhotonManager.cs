namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>Brings this client into the room of a battle, and out of it again.</summary>
public interface IPhotonManager
{
    void StartOnline(EsrvRoomInfo room);

    /// <summary>Enters a room that exists only on this machine. This happens before the method returns.</summary>
    void StartOffline(EsrvRoomInfo room);

    /// <summary>Leaves the room. The task ends when the client is neither in a room nor connected.</summary>
    Task Stop();
}
