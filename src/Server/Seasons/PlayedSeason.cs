using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Seasons;

/// <summary>
/// The latest season in which a player has played. It is saved as a time within that season, usually its start. If
/// authors move the season's start to a later day, that time would belong to the season before, so the season's title
/// and start are saved too.
/// </summary>
internal static class PlayedSeason
{
    /// <summary>Key for the time within the season, in Unix seconds. The game knows it too.</summary>
    public const string Time = "battlePassLastSeasonTime";

    private const string Details = "season";

    /// <summary>
    /// Returns a time within the player's season, in Unix seconds. If the season's start has been moved to a later day,
    /// this is the new start, which may be in the future.
    /// </summary>
    public static double GetTime(Amf state, Storage storage)
    {
        var time = state.GetDouble(Time);
        if (!HasDetails(state))
        {
            return time;
        }

        var (title, start) = (state[Details].GetString("title"), DateTime.UnixEpoch.AddSeconds(state[Details].GetDouble("start")));
        return storage.SeasonSettings.GetNearestStart(start, title) is { } moved ? Math.Max(time, ToUnix(moved)) : time;
    }

    /// <summary>
    /// Saves the title and start of the player's season, unless they are already saved. Call this after each change of
    /// <see cref="Time"/>.
    /// </summary>
    public static void SaveDetails(Amf state, Storage storage)
    {
        var time = DateTime.UnixEpoch.AddSeconds(state.GetDouble(Time));
        if (!HasDetails(state) && storage.SeasonSettings.GetCurrentSeason(time)?.SeasonTitle is { } title)
        {
            SaveDetails(state, title.Code, storage.SeasonSettings.GetCurrentSeasonStart(time));
        }
    }

    public static void SaveDetails(Amf state, string title, DateTime start) => state[Details] = new Amf
    {
        ["title"] = title, ["start"] = ToUnix(start), ["time"] = state.GetDouble(Time),
    };

    /// <summary>
    /// Whether the saved title and start belong to the player's season. They don't if the season has changed since
    /// then, for example because the server's clock was wrong.
    /// </summary>
    private static bool HasDetails(Amf state) => state.ContainsKey(Details) && state[Details].GetDouble("time") == state.GetDouble(Time);

    private static double ToUnix(DateTime time) => (time - DateTime.UnixEpoch).TotalSeconds;
}
