using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>
/// The device's clock may have been far ahead for a while. What was noted then would keep rewards, quests, events and offers
/// waiting until that day comes: it counts as noted now.
/// </summary>
internal static class FutureMoments
{
    /// <summary>When something was last taken, drawn, asked or begun.</summary>
    private static readonly string[] Noted =
    [
        "dailyRewardsTime", "adventureLastRestore", "chestAdResetTime", "dailyOffersAdResetTime", "dailyOffersDrawTime",
        "pvpTimeLastResetVideoCounter", "adventureTimeResetVideo", "appRateTime", "battlePassLastSeasonTime",
    ];

    private static readonly string[] ChestTimes = ["pvpChestWinOpenTime", "pvpChestHelpOpenTime"];

    public static void BringBack(Amf state, Storage storage, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        foreach (var key in Noted)
        {
            Limit(state, key, time);
        }

        foreach (var key in ChestTimes)
        {
            Limit(state, key, time + storage.VideoSettings.ChestCooldown);
        }

        if (state.ContainsKey("questTypeResetTime"))
        {
            foreach (var type in storage.QuestTypes.Keys)
            {
                Limit(state["questTypeResetTime"], $"{type}", time);
            }
        }

        if (state.ContainsKey("adventures"))
        {
            foreach (var (_, adventure) in state["adventures"].Content)
            {
                Limit(adventure, "startTime", time);
            }
        }

        foreach (var (id, offer) in storage.Offers)
        {
            if (offer.Duration > 0 && state.ContainsKey("offers") && state["offers"].ContainsKey($"{id}"))
            {
                // What was bought has ended at that moment.
                var entry = state["offers"][$"{id}"];
                Limit(entry, "duration", time + (entry.GetInt("bought") > 0 ? 0 : offer.Duration));
                Limit(entry, "adUpdateTime", time);
            }
        }
    }

    private static void Limit(Amf part, string key, double latest)
    {
        if (part.ContainsKey(key) && part.GetDouble(key) > latest)
        {
            part[key] = latest;
        }
    }
}
