namespace Kesh.Net.Rooms;

/// <summary>What a game asks of the room service. Each frame begins with one of these.</summary>
public enum RoomRequest : byte { Time = 1, JoinOrCreate, Join, Leave, Farewell, MaxPlayers, PlayerProperty, Scene, Groups, Raise }

/// <summary>What the room service tells a game.</summary>
public enum RoomNotice : byte { Time = 1, Joined, Refused, Entered, Left, PlayerProperty, RoomProperty, Event }

/// <summary>Why somebody didn't get into a room.</summary>
public enum RoomRefusal { None, RoomFull = 1, NoSuchRoom, NotInvited, BadRequest }

/// <summary>What both ends of the room service agree on.</summary>
public static class RoomProtocol
{
    /// <summary>Raised with every change of the frames: others are not let in.</summary>
    public const byte Version = 2;

    /// <summary>Bytes. The longest records, whole squads with their cards, stay far below.</summary>
    public const int LongestFrame = 32 * 1024;

    public const int LongestName = 100;

    public const int MostPlayers = 8;

    public const int MostProperties = 16;

    /// <summary>Milliseconds until a silent end counts as gone.</summary>
    private const int DisconnectTimeout = 10_000;

    /// <summary>Pieces that a long frame may travel in: more would only fill the receiver's memory.</summary>
    public const ushort MostFragments = 64;

    /// <param name="content">What the game's content says; 0 when it says nothing.</param>
    public static int GetTimeout(int content) => content > 0 ? content : DisconnectTimeout;

    /// <summary>Pings between two silences that count: several may get lost.</summary>
    public static int GetPingInterval(int disconnectTimeout) => Math.Clamp(disconnectTimeout / 10, 50, 1000);
}
