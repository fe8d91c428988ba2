namespace Kesh.Content.Economy;

/// <content>Finds the season for a point in time, in UTC. For the current time, use the server's clock.</content>
public sealed partial class SeasonSettings
{
    /// <summary>
    /// Returns the same day and time in another year. In years without February 29, it is February 28.
    /// </summary>
    public static DateTime GetYearDate(int year, DateTime date) => new(
        year, date.Month, Math.Min(date.Day, DateTime.DaysInMonth(year, date.Month)), date.Hour, date.Minute, date.Second, DateTimeKind.Utc);

    public StructSchedule? GetNextSeason(DateTime now)
    {
        foreach (var season in Schedule)
        {
            if (StartIn(now.Year, season) > now)
            {
                return season;
            }
        }

        return Schedule.Count > 0 ? Schedule[0] : null;
    }

    public StructSchedule? GetCurrentSeason(DateTime now) => GetPreviousSeason(GetNextSeason(now));

    /// <summary>
    /// Returns the season before this one. For the first season of a year, that is the last one of the previous year.
    /// </summary>
    public StructSchedule? GetPreviousSeason(StructSchedule? season)
    {
        if (season is null || Schedule.Count == 0)
        {
            return null;
        }

        var index = Schedule.IndexOf(season);
        return index > 0 ? Schedule[index - 1] : Schedule[^1];
    }

    /// <summary>Returns the season before the current one, or null during the very first season.</summary>
    public StructSchedule? GetPreviousSeason(DateTime now) =>
        FirstSeasonTimeStart < GetCurrentSeasonStart(now) ? GetPreviousSeason(GetCurrentSeason(now)) : null;

    /// <summary>
    /// Returns when the season last started if <paramref name="inPast"/> is true. Otherwise it returns when the season
    /// starts next.
    /// </summary>
    public DateTime GetSeasonStart(StructSchedule season, bool inPast, DateTime now)
    {
        var start = StartIn(now.Year, season);
        if (inPast)
        {
            return start > now ? StartIn(now.Year - 1, season) : start;
        }

        return start < now ? StartIn(now.Year + 1, season) : start;
    }

    /// <summary>
    /// Returns the season start that is closest to <paramref name="date"/>, before or after it. Returns null if there
    /// is no such season.
    /// </summary>
    /// <param name="title">Code of the title that the season must have; null for any season.</param>
    public DateTime? GetNearestStart(DateTime date, string? title = null) => Schedule
        .FindAll(season => title == null || season.SeasonTitle?.Code == title)
        .SelectMany(season => new[] { GetSeasonStart(season, true, date), GetSeasonStart(season, false, date) })
        .OrderBy(start => (start - date).Duration())
        .Select(static start => (DateTime?)start)
        .FirstOrDefault();

    /// <summary>Returns when the next season starts, or the maximum date if the schedule is empty.</summary>
    public DateTime GetNextSeasonStart(DateTime now) =>
        GetNextSeason(now) is { } season ? GetSeasonStart(season, false, now) : DateTime.MaxValue;

    /// <summary>
    /// Returns when the current season started, or <see cref="FirstSeasonTimeStart"/> if the schedule is empty.
    /// </summary>
    public DateTime GetCurrentSeasonStart(DateTime now) =>
        GetCurrentSeason(now) is { } season ? GetSeasonStart(season, true, now) : FirstSeasonTimeStart;

    public DateTime GetPreviousSeasonStart(DateTime now) =>
        GetPreviousSeason(now) is { } season ? GetSeasonStart(season, true, now) : FirstSeasonTimeStart;

    /// <summary>Returns the battle pass of the current season.</summary>
    public BattlePassSeason? GetBattlePassSeason(DateTime now) => GetCurrentSeason(now)?.BattlePassRewards;

    private DateTime StartIn(int year, StructSchedule season) => GetYearDate(year, season.GetDate(FirstSeasonTimeStart.Year));
}
