using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>A game that is connected to the rooms' server. It may be in a room.</summary>
internal sealed class Member(NetPeer peer, long uid, string userId, string realm, TimeProvider clock)
{
    /// <summary>Average number of frames and bytes that a game may send per second. Real games need far less.</summary>
    private const double FramesPerSecond = 200;
    private const double BytesPerSecond = 256 * 1024;

    /// <summary>
    /// Number of seconds for which a game's unused allowance is saved up. After a pause, the game may send as much at
    /// once as is allowed in this time.
    /// </summary>
    private const double Burst = 3;

    private double _frames = FramesPerSecond * Burst;
    private double _bytes = BytesPerSecond * Burst;
    private long _lastFrame = clock.GetTimestamp();

    public NetPeer Peer => peer;

    /// <summary>Id of the player who has logged in.</summary>
    public long Uid => uid;

    /// <summary>The name by which the room's other members know this game.</summary>
    public string UserId => userId;

    /// <summary>Application and version. Games in which these differ never meet.</summary>
    public string Realm => realm;

    public Room? Room { get; set; }

    /// <summary>
    /// Whether the game has said farewell, was expelled or has lost its connection. After that, frames that are still
    /// on their way are ignored.
    /// </summary>
    public bool HasLeft { get; set; }

    /// <summary>The member's number within its room.</summary>
    public byte Number { get; set; }

    /// <summary>
    /// Number that the game has given to its current visit to a room. The server repeats it in its messages about
    /// rooms, so that the game can ignore late messages of an earlier visit.
    /// </summary>
    public byte Stay { get; set; }

    /// <summary>
    /// The interest groups that the game has joined, one bit for each. An event can be meant for one group only.
    /// </summary>
    public byte Groups { get; set; }

    public Dictionary<string, object> Properties { get; } = [];

    public long OutsideSince { get; set; } = clock.GetTimestamp();

    /// <summary>Counts a received frame. Returns false if the game sends more than it may.</summary>
    public bool Spend(int bytes)
    {
        var now = clock.GetTimestamp();
        var seconds = clock.GetElapsedTime(_lastFrame, now).TotalSeconds;
        _lastFrame = now;
        _frames = Math.Min(FramesPerSecond * Burst, _frames + (seconds * FramesPerSecond)) - 1;
        _bytes = Math.Min(BytesPerSecond * Burst, _bytes + (seconds * BytesPerSecond)) - bytes;
        return _frames >= 0 && _bytes >= 0;
    }

    /// <summary>Sends a frame. Writes <see cref="Stay"/> into the frame's second byte first.</summary>
    public void Send(NetDataWriter frame)
    {
        frame.Data[1] = Stay;
        peer.Send(frame, DeliveryMethod.ReliableOrdered);
    }
}
