using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Quests;
using Kesh.Server.Seasons;

namespace Kesh.Server.Accounts;

/// <summary>
/// Corrects times in the state that are in the future, because they would block rewards, quests, events and offers.
/// Either the clock was ahead when they were saved, or it is behind now. If it is behind, the season, the day of play
/// and running events continue when the clock is right again.
/// </summary>
internal static class FutureMoments
{
    /// <summary>Keys for times that can't be in the future, such as that of the last daily reward.</summary>
    private static readonly string[] Noted =
    [
        "dailyRewardsTime", "adventureLastRestore", "chestAdResetTime", "dailyOffersAdResetTime", "dailyOffersDrawTime",
        "pvpTimeLastResetVideoCounter", "adventureTimeResetVideo", "appRateTime",
        "registerTime",
    ];

    /// <summary>
    /// Suffix of a second key, which keeps a time that was in the future, so that it can be restored later.
    /// </summary>
    private const string Before = "Before";

    /// <summary>
    /// Time before a season's start, in seconds. If the clock was set back to a time within it, the season that had
    /// begun before continues. If it was set back further, the season begins again, because the clock was clearly
    /// ahead.
    /// </summary>
    private const double LongestStepBack = 7 * TimeSpan.SecondsPerDay;

    private static readonly string[] ChestTimes = ["pvpChestWinOpenTime", "pvpChestHelpOpenTime"];

    public static void BringBack(Amf state, Storage storage, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        foreach (var key in Noted)
        {
            Limit(state, key, time);
        }

        LimitSeason(state, storage, time);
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

        // The game doesn't show letters that start in the future, so let them start now.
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
                // An offer that has been bought ended at that moment, so its end can't be in the future.
                var entry = state["offers"][$"{id}"];
                Limit(entry, "duration", time + (entry.GetInt("bought") > 0 ? 0 : offer.Duration));
                Limit(entry, "adUpdateTime", time);
            }
        }
    }

    /// <summary>
    /// Whether at least a day has passed since the server first noticed that a time limit was over. Use this before
    /// something that can't be undone, because the server's clock may be ahead by mistake and be corrected later.
    /// </summary>
    /// <param name="part">
    /// Part of the player's data in which the server saves when it first noticed that the time limit was over.
    /// </param>
    /// <param name="key">
    /// Key for the time at which the server first noticed that the limit was over. Callers remove the key while it
    /// isn't over.
    /// </param>
    public static bool IsOverForADay(Amf part, string key, DateTimeOffset now)
    {
        double time = now.ToUnixTimeSeconds();
        if (!part.ContainsKey(key) || part.GetDouble(key) > time)
        {
            part[key] = time;
        }

        return time - part.GetDouble(key) >= TimeSpan.SecondsPerDay;
    }

    /// <summary>
    /// Called when a new season or day begins. Deletes the time that <see cref="LimitStart"/> has kept, because it
    /// belongs to the previous season or day.
    /// </summary>
    public static void Forget(Amf part, string key) => part.Unset(key + Before);

    /// <summary>
    /// Like <see cref="LimitStart"/>, but for the season. Doesn't restore a season if the clock was clearly ahead when
    /// it was saved, because the server would then miss the end of the player's real season.
    /// </summary>
    private static void LimitSeason(Amf state, Storage storage, double now)
    {
        const string Key = PlayedSeason.Time;
        var (season, lastDay) = (state.GetDouble(Key), state.GetDouble(QuestBook.LastDay));
        if (state.ContainsKey(Key + Before))
        {
            var kept = DateTime.UnixEpoch.AddSeconds(state.GetDouble(Key + Before));
            var start = (storage.SeasonSettings.GetCurrentSeasonStart(kept) - DateTime.UnixEpoch).TotalSeconds;
            if (season < start && start <= now && start - season < LongestStepBack)
            {
                // The season begins for the second time. Don't wait for the kept time, which may be some days later.
                state[Key] = start;
                Forget(state, Key);
                return;
            }
        }

        if (season > now)
        {
            // Any time within a season identifies it, so keep the player's last day instead of the season's start. If a
            // new season begins before that day, the clock was probably ahead, and Forget drops the kept time.
            state[Key] = Math.Max(season, lastDay);
        }

        // Restore the season only if the clock may have been behind. In that case, the time since the kept day is at
        // least as long as the player's time with the wrong clock.
        var passed = now - state.GetDouble(Key + Before);
        LimitStart(state, Key, now, isRunning: lastDay - season <= passed);
    }

    /// <summary>
    /// If the start of a season, day or event is in the future, replaces it with the current time. Restores the
    /// original start when that time has come, unless the event has ended by then.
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
