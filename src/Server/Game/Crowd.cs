using System.Net;

namespace Kesh.Server.Game;

/// <summary>
/// Chooses an idle connection to close when there are too many. A TCP connection counts as idle until it has logged in.
/// </summary>
internal static class Crowd
{
    /// <summary>
    /// Finds the oldest connection of the address that has the most idle connections. Otherwise one machine could open
    /// so many connections that other players have no time to log in.
    /// </summary>
    /// <param name="idle">Idle connections, the oldest first.</param>
    public static T FindOldest<T>(IEnumerable<T> idle, Func<T, IPAddress?> getAddress) =>
        idle.GroupBy(getAddress).MaxBy(static group => group.Count())!.First();
}
