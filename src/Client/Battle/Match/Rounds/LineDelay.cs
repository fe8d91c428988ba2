using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Calculates how late a message may arrive on a bad line, even if nobody cheats.</summary>
internal static class LineDelay
{
    /// <summary>
    /// Number of round trips after which a message has almost certainly arrived. A lost message is sent again after
    /// about two round trips, and may be lost again.
    /// </summary>
    private const float RoundTrips = 7f;

    /// <summary>
    /// Returns the longest delay, in seconds. It is calculated from the answers of the rooms' server and not from those
    /// of the master, because a master could delay its answers to make the line seem worse.
    /// </summary>
    public static float GetLongest(IRoomClient rooms) => RoundTrips * rooms.RoundTripTime / 1000f;
}
