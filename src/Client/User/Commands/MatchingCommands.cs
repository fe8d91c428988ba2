using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.User.Commands;

/// <summary>Asks whether the connection lives; the player hears of it if it doesn't.</summary>
public sealed class FastPingCommand : GameCommandBase
{
    public FastPingCommand()
        : base("fp") => OnTransportError = _ => Streams.Raise(UiEvent.NetworkError);
}

/// <summary>The outcome is pushed. Pings are milliseconds by region.</summary>
public sealed class MatchingDuelStartCommand(IReadOnlyDictionary<string, int> pings)
    : GameCommandBase("matchingStart", ("pings", Amf.Parse(pings)));

public sealed class MatchingCoopStartCommand(IReadOnlyDictionary<string, int> pings)
    : GameCommandBase("matchingCoopStart", ("pings", Amf.Parse(pings)));

public sealed class MatchingDuelCancelCommand() : GameCommandWithWaitingWindow("matchingCancel");

public sealed class MatchingCoopCancelCommand() : GameCommandWithWaitingWindow("matchingCoopCancel");

/// <summary>The player fights already and waits for no answer.</summary>
public sealed class MatchingWithdrawCommand(FightMode mode)
    : GameCommandBase(mode == FightMode.Coop ? "matchingCoopCancel" : "matchingCancel");
