using System.Net;

namespace Kesh.Server.Game;

/// <summary>Chooses the connection that is closed when too many are idle.</summary>
internal static class Crowd
{
    /// <summary>
    /// Finds the oldest connection of the address that has the most. So a crowd from one machine pushes out itself, and players elsewhere
    /// have the time to send what they came for.
    /// </summary>
    /// <param name="idle">The oldest comes first.</param>
    /// <param name="getAddress">Where a connection comes from.</param>
    public static T FindOldest<T>(IEnumerable<T> idle, Func<T, IPAddress?> getAddress) =>
        idle.GroupBy(getAddress).MaxBy(static group => group.Count())!.First();
}
