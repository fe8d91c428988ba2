/*
 * Looks up the name of a pushed event in a fixed table and raises the matching game event with the
 * server's data. EsrvManager calls this for the named entries of a message's "ev" list, and logs
 * an exception that comes out of it, so that the later entries are still handled.
 */
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Net.Connection;

/// <summary>Turns the events that the server pushes into events of the game's own event bus.</summary>
public static class PushedEvents
{
    /// <summary>
    /// Names must match exactly, including case. Names can share an event: "bankPayment" and
    /// "purchaseOffer" both raise EsrvPaymentResult, and the name itself isn't passed on.
    /// </summary>
    private static readonly Dictionary<string, SyncEvent> Events = new()
    {
        ["userInfo"] = SyncEvent.UpdateUserInfo,
        ["mailUpdate"] = SyncEvent.UpdateUserInfo,
        ["matchingSuccess"] = SyncEvent.MatchingDuelSuccess,
        ["fightResult"] = SyncEvent.FightResult,
        ["reset"] = SyncEvent.AppReset,
        ["matchingCoopSuccess"] = SyncEvent.MatchingCoopSuccess,
        ["arbitraryRequest"] = SyncEvent.ArbitraryRequest,
        ["matchingCoopError"] = SyncEvent.MatchingCoopError,
        ["purchaseBankItem"] = SyncEvent.EsrvPaymentResult,
        ["purchaseOffer"] = SyncEvent.EsrvPaymentResult,
        ["bankPayment"] = SyncEvent.EsrvPaymentResult,
        ["offerPayment"] = SyncEvent.EsrvPaymentResult,
        ["questIsUpdated"] = SyncEvent.QuestIsUpdated,
        ["seasonEnd"] = SyncEvent.SeasonEnd,
        ["matchingError"] = SyncEvent.MatchingDuelError,
        ["duelLost"] = SyncEvent.DuelLost,
        ["newLogin"] = SyncEvent.ParallelSessionDetected,
    };

    /// <summary>Raises the event with this name. Unknown names are ignored.</summary>
    public static void RouteEsrvCommand(string name, Amf? data)
    {
        if (Events.TryGetValue(name, out var e))
        {
            // The data is null if the pushed entry has no "data" key. The "!" only silences the
            // compiler and checks nothing at run time.
            Streams.Raise(e, data!);
        }
    }
}
