using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Quests;

namespace Kesh.Server.Accounts;

/// <summary>
/// The device's clock may have been far ahead for a while. What was noted then would keep rewards, quests, events and offers
/// waiting until that day comes: it counts as noted now. Or it is far behind for a while: then a season or an event that
/// runs must not be over when it is right again.
/// </summary>
internal static class FutureMoments
{
    /// <summary>When something was last taken, drawn, asked or begun.</summary>
    private static readonly string[] Noted =
    [
        "dailyRewardsTime", "adventureLastRestore", "chestAdResetTime", "dailyOffersAdResetTime", "dailyOffersDrawTime",
        "pvpTimeLastResetVideoCounter", "adventureTimeResetVideo", "appRateTime",
        "registerTime",
    ];

    /// <summary>Added to a key: what was noted there before the clock went back.</summary>
    private const string Before = "Before";

    private static readonly string[] ChestTimes = ["pvpChestWinOpenTime", "pvpChestHelpOpenTime"];

    public static void BringBack(Amf state, Storage storage, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        foreach (var key in Noted)
        {
            Limit(state, key, time);
        }

        LimitStart(state, "battlePassLastSeasonTime", time, isRunning: true);
        LimitStart(state, QuestBook.LastDay, time, isRunning: true);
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
                LimitStart(adventure, "startTime", time, isRunning: adventure.GetInt("openStages") > 0);
            }
        }

        // The game shows no letter before its date.
        foreach (var letter in state.ContainsKey("mail") ? state["mail"].Content.Values : [])
        {
            if (letter.GetDouble("date_start") > time)
            {
                letter["date_start"] = time;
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

    /// <summary>
    /// For what can't be undone when its time is over. The clock may be ahead now, so that must have been so at a look a day before too.
    /// </summary>
    /// <param name="part">Keeps the note of the first such look.</param>
    /// <param name="key">Where it keeps it. Whoever sees that the time isn't over yet removes it.</param>
    /// <param name="now">The time of this look.</param>
    public static bool IsOverForADay(Amf part, string key, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        if (!part.ContainsKey(key) || part.GetDouble(key) > time)
        {
            part[key] = time;
        }

        return time - part.GetDouble(key) >= TimeSpan.SecondsPerDay;
    }

    /// <summary>Something else has begun since.</summary>
    public static void Forget(Amf part, string key) => part.Unset(key + Before);

    /// <summary>Like <see cref="Limit"/>; once the clock is right again, the true start counts for what hasn't ended meanwhile.</summary>
    private static void LimitStart(Amf part, string key, double now, bool isRunning)
    {
        var start = part.GetDouble(key);
        if (start > now)
        {
            part[key + Before] = Math.Max(start, part.GetDouble(key + Before));
            part[key] = now;
        }
        else if (part.ContainsKey(key + Before) && part.GetDouble(key + Before) is var before && before <= now)
        {
            part.Unset(key + Before);
            if (isRunning)
            {
                part[key] = before;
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
