using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>How much later than others an honest word may come over a bad line.</summary>
internal static class LineDelay
{
    /// <summary>What gets lost is sent again after about two round trips, and may get lost again: so often that it hardly ever happens.</summary>
    private const float RoundTrips = 7f;

    /// <summary>Seconds. The service's answers are measured, not the master's: he can't make the line seem worse than it is.</summary>
    public static float GetLongest(IRoomClient rooms) => RoundTrips * rooms.RoundTripTime / 1000f;
}
