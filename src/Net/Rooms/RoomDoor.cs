namespace Kesh.Net.Rooms;

/// <summary>The way to the room service, as the game server tells a player at his login.</summary>
/// <param name="Host">Where the game server is too.</param>
/// <param name="Port">UDP.</param>
/// <param name="Uid">The player.</param>
/// <param name="Key">Proves that he is it.</param>
public sealed record RoomDoor(string Host, int Port, long Uid, string Key);
