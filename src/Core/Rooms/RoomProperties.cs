namespace Kesh.Core.Rooms;

/// <summary>Names of the properties that all members of a room can see.</summary>
public static class RoomProperties
{
    /// <summary>Property of the room: the scene that the master makes all members load.</summary>
    public const string Scene = "curScn";

    /// <summary>Property of a player: their id on the game's server.</summary>
    public const string UserId = "esrvUserId";
}
