using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Quests;

namespace Kesh.Server.Accounts;

/// <summary>
/// Corrects times in the state that are in the future, because the device's clock was ahead or is behind. They would
/// block rewards, quests, events and offers. If the clock was only behind for a while, running seasons and events get
/// their true start back.
/// </summary>
internal static class FutureMoments
{
    /// <summary>Keys for the times at which something last happened.</summary>
    private static readonly string[] Noted =
    [
        "dailyRewardsTime", "adventureLastRestore", "chestAdResetTime", "dailyOffersAdResetTime", "dailyOffersDrawTime",
        "pvpTimeLastResetVideoCounter", "adventureTimeResetVideo", "appRateTime",
        "registerTime",
    ];

    /// <summary>Suffix of the key for the true start, which is kept while the clock is behind.</summary>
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

        // The game doesn't show letters from the future.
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
                // An offer that was bought ended at that moment.
                var entry = state["offers"][$"{id}"];
                Limit(entry, "duration", time + (entry.GetInt("bought") > 0 ? 0 : offer.Duration));
                Limit(entry, "adUpdateTime", time);
            }
        }
    }

    /// <summary>
    /// Whether a time limit was found to be over at least a day ago. Use it if what follows can't be undone, because
    /// the clock may be ahead for a while.
    /// </summary>
    /// <param name="part">Part of the state that keeps when the time limit was first found to be over.</param>
    /// <param name="key">Key for that time. Callers remove it if the time limit isn't over yet.</param>
    public static bool IsOverForADay(Amf part, string key, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        if (!part.ContainsKey(key) || part.GetDouble(key) > time)
        {
            part[key] = time;
        }

        return time - part.GetDouble(key) >= TimeSpan.SecondsPerDay;
    }

    /// <summary>Forgets the true start, because something new has started since.</summary>
    public static void Forget(Amf part, string key) => part.Unset(key + Before);

    /// <summary>
    /// Like <see cref="Limit"/>, but keeps the true start. It is restored when the clock is right again, unless what
    /// started then has ended.
    /// </summary>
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
