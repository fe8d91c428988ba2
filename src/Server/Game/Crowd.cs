using System.Net;

namespace Kesh.Server.Game;

/// <summary>
/// Chooses an idle connection to close when there are too many. A TCP connection counts as idle until it has logged in.
/// </summary>
internal static class Crowd
{
    /// <summary>
    /// Finds the oldest connection of the address that has the most idle connections. So an address that opens most of
    /// them loses its own connections, not those of other players.
    /// </summary>
    /// <param name="idle">Idle connections, the oldest first.</param>
    public static T FindOldest<T>(IEnumerable<T> idle, Func<T, IPAddress?> getAddress) =>
        idle.GroupBy(getAddress).MaxBy(static group => group.Count())!.First();
}
