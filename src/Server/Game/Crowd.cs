using System.Net;

namespace Kesh.Server.Game;

/// <summary>
/// Chooses the connection that is closed when too many are idle. A TCP connection counts as idle until it has logged
/// in.
/// </summary>
internal static class Crowd
{
    /// <summary>
    /// Finds the oldest connection of the address that has the most idle connections. A crowd from one machine then
    /// pushes out only its own connections, and other players have time to log in.
    /// </summary>
    /// <param name="idle">Idle connections, the oldest first.</param>
    public static T FindOldest<T>(IEnumerable<T> idle, Func<T, IPAddress?> getAddress) =>
        idle.GroupBy(getAddress).MaxBy(static group => group.Count())!.First();
}
