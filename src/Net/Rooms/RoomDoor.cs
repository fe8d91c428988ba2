namespace Kesh.Net.Rooms;

/// <summary>How to reach the rooms' server. The login answer contains this.</summary>
/// <param name="Host">The game server's host.</param>
/// <param name="Port">UDP port.</param>
/// <param name="Key">Proves the player's identity.</param>
public sealed record RoomDoor(string Host, int Port, long Uid, string Key);
