/*
 * Decides from an event's code whether NetworkUtils writes it to the log.
 */
using Kesh.Core.Events;

namespace Kesh.Core.Rooms;

/// <summary>Events that are too frequent to be logged.</summary>
public static class NetEventExt
{
    public static readonly IReadOnlyList<NetPlayerEvent> ExcludedPlayerEvents = [NetPlayerEvent.PingAccept];

    public static readonly IReadOnlyList<NetMasterEvent> ExcludedMasterEvents = [NetMasterEvent.MasterPing];

    /// <summary>
    /// Channels don't share codes, so testing one code against both lists can't confuse two events.
    /// </summary>
    internal static bool IsLogged(byte code) =>
        !ExcludedMasterEvents.Contains((NetMasterEvent)code) && !ExcludedPlayerEvents.Contains((NetPlayerEvent)code);
}
