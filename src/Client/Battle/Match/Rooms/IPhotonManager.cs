namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>Puts this client into the room of a battle and keeps it there.</summary>
public interface IPhotonManager
{
    void StartOnline(EsrvRoomInfo room);

    /// <summary>A room that exists only here. Unless the client still has to disconnect, it is in there on return.</summary>
    void StartOffline(EsrvRoomInfo room);

    /// <summary>Ends in a frame in which the client is neither in a room nor connected.</summary>
    Task Stop();
}
