using System.Net;

namespace Kesh.Server.Game;

/// <summary>
/// Chooses a connection to close when there are too many. A TCP connection counts as idle until it has logged in.
/// </summary>
internal static class Crowd
{
    /// <summary>
    /// Finds the first connection of the address that has the most of them. So an address that opens most connections
    /// loses its own, not those of other players.
    /// </summary>
    /// <param name="connections">Connections that may be closed, the oldest first.</param>
    public static T FindOldest<T>(IEnumerable<T> connections, Func<T, IPAddress?> getAddress) =>
        connections.GroupBy(getAddress).MaxBy(static group => group.Count())!.First();
}
