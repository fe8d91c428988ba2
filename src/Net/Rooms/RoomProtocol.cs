namespace Kesh.Net.Rooms;

/// <summary>A game's requests to the rooms' server. Each frame that a game sends begins with one of them.</summary>
public enum RoomRequest : byte { Time = 1, JoinOrCreate, Join, Leave, Farewell, MaxPlayers, PlayerProperty, Scene, Groups, Raise }

/// <summary>Messages from the rooms' server to a game.</summary>
public enum RoomNotice : byte { Time = 1, Joined, Refused, Entered, Left, PlayerProperty, RoomProperty, Event }

/// <summary>Why a player couldn't enter a room.</summary>
public enum RoomRefusal { None, RoomFull = 1, NoSuchRoom, NotInvited, BadRequest }

/// <summary>Version, limits and times of the rooms' protocol.</summary>
public static class RoomProtocol
{
    /// <summary>
    /// Version of the protocol. Raise it with every change of the frames, so that games with another version aren't let
    /// in.
    /// </summary>
    public const byte Version = 2;

    /// <summary>
    /// Maximum length of a frame, in bytes. Real frames are far shorter, even those that contain whole squads with
    /// their cards.
    /// </summary>
    public const int LongestFrame = 32 * 1024;

    public const int LongestName = 100;

    public const int MaxSeats = 8;

    public const int MaxProperties = 16;

    /// <summary>Default time of silence after which the other side counts as gone, in milliseconds.</summary>
    private const int DisconnectTimeout = 10_000;

    /// <summary>Maximum number of packets for one frame. More would only fill the receiver's memory.</summary>
    public const ushort MaxFragments = 64;

    /// <param name="content">Time-out from the game's content, in milliseconds; 0 for the default.</param>
    public static int GetTimeout(int content) => content > 0 ? content : DisconnectTimeout;

    /// <summary>
    /// Returns the time between pings, in milliseconds. Several pings fit into the time-out, because some may get lost.
    /// </summary>
    public static int GetPingInterval(int disconnectTimeout) => Math.Clamp(disconnectTimeout / 10, 50, 1000);
}
