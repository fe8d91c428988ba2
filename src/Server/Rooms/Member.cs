using System.Diagnostics;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Kesh.Server.Rooms;

/// <summary>One connected game. It may be in a room.</summary>
internal sealed class Member(NetPeer peer, long uid, string userId, string realm)
{
    /// <summary>Far more than any battle says: a squad's change in every frame, and pings.</summary>
    private const double FramesPerSecond = 200;
    private const double BytesPerSecond = 256 * 1024;

    /// <summary>Seconds for which a game may save up what it doesn't say.</summary>
    private const double Burst = 3;

    private double _frames = FramesPerSecond * Burst;
    private double _bytes = BytesPerSecond * Burst;
    private long _lastFrame = Stopwatch.GetTimestamp();

    public NetPeer Peer => peer;

    /// <summary>Who has logged in there.</summary>
    public long Uid => uid;

    /// <summary>The name under which the others see this game.</summary>
    public string UserId => userId;

    /// <summary>Application and version: games of different ones never meet.</summary>
    public string Realm => realm;

    public Room? Room { get; set; }

    /// <summary>He has said farewell, or his connection has ended. What comes after it was under way, and counts no more.</summary>
    public bool HasLeft { get; set; }

    /// <summary>Within the room.</summary>
    public byte Number { get; set; }

    /// <summary>The game's own number for this visit of a room: it tells late frames of an earlier one.</summary>
    public byte Stay { get; set; }

    /// <summary>A bit for each interest group.</summary>
    public byte Groups { get; set; }

    public Dictionary<string, object> Properties { get; } = [];

    public long OutsideSince { get; set; } = Stopwatch.GetTimestamp();

    /// <summary>False when the game sends more than it may.</summary>
    public bool Spend(int bytes)
    {
        var now = Stopwatch.GetTimestamp();
        var seconds = Stopwatch.GetElapsedTime(_lastFrame, now).TotalSeconds;
        _lastFrame = now;
        _frames = Math.Min(FramesPerSecond * Burst, _frames + (seconds * FramesPerSecond)) - 1;
        _bytes = Math.Min(BytesPerSecond * Burst, _bytes + (seconds * BytesPerSecond)) - bytes;
        return _frames >= 0 && _bytes >= 0;
    }

    /// <summary>A frame's second byte is the stay.</summary>
    public void Send(NetDataWriter frame)
    {
        frame.Data[1] = Stay;
        peer.Send(frame, DeliveryMethod.ReliableOrdered);
    }
}
