namespace Kesh.Core.Rooms;

/// <summary>What all members of a room know about it and about each other.</summary>
public static class RoomProperties
{
    /// <summary>Of the room: the scene that the master has loaded for all.</summary>
    public const string Scene = "curScn";

    /// <summary>Of a player: his id on the game server.</summary>
    public const string UserId = "esrvUserId";
}
