using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.User.Commands;

/// <summary>Checks whether the connection works. If no reply comes in time, the player sees a network error.</summary>
public sealed class FastPingCommand : GameCommandBase
{
    public FastPingCommand()
        : base("fp") => OnTransportError = _ => Streams.Raise(UiEvent.NetworkError);
}

/// <summary>
/// Starts the search for an opponent. The result arrives in a separate message. Pings are in milliseconds, by region.
/// </summary>
public sealed class MatchingDuelStartCommand(IReadOnlyDictionary<string, int> pings)
    : GameCommandBase("matchingStart", ("pings", Amf.Parse(pings)));

public sealed class MatchingCoopStartCommand(IReadOnlyDictionary<string, int> pings)
    : GameCommandBase("matchingCoopStart", ("pings", Amf.Parse(pings)));

public sealed class MatchingDuelCancelCommand() : GameCommandWithWaitingWindow("matchingCancel");

public sealed class MatchingCoopCancelCommand() : GameCommandWithWaitingWindow("matchingCoopCancel");

/// <summary>
/// Cancels a search for an opponent because the player already has a battle. Unlike the other cancel commands, it shows
/// no waiting window.
/// </summary>
public sealed class MatchingWithdrawCommand(FightMode mode)
    : GameCommandBase(mode == FightMode.Coop ? "matchingCoopCancel" : "matchingCancel");
