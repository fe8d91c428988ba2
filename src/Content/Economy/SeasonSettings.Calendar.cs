namespace Kesh.Content.Economy;

/// <content>Which season it is. The server's clock says when "now" is.</content>
public sealed partial class SeasonSettings
{
    /// <summary>The same day and time in that year; the 29th of February falls on the 28th where there is none.</summary>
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

    /// <summary>The season before this one; before the year's first comes its last.</summary>
    public StructSchedule? GetPreviousSeason(StructSchedule? season)
    {
        if (season is null || Schedule.Count == 0)
        {
            return null;
        }

        var index = Schedule.IndexOf(season);
        return index > 0 ? Schedule[index - 1] : Schedule[^1];
    }

    /// <summary>The season before the current one; none during the very first.</summary>
    public StructSchedule? GetPreviousSeason(DateTime now) =>
        FirstSeasonTimeStart < GetCurrentSeasonStart(now) ? GetPreviousSeason(GetCurrentSeason(now)) : null;

    /// <summary>When the season began last, or when it begins next.</summary>
    public DateTime GetSeasonStart(StructSchedule season, bool inPast, DateTime now)
    {
        var start = StartIn(now.Year, season);
        if (inPast)
        {
            return start > now ? StartIn(now.Year - 1, season) : start;
        }

        return start < now ? StartIn(now.Year + 1, season) : start;
    }

    /// <summary>Without seasons the next one never starts.</summary>
    public DateTime GetNextSeasonStart(DateTime now) =>
        GetNextSeason(now) is { } season ? GetSeasonStart(season, false, now) : DateTime.MaxValue;

    /// <summary>Without seasons there is only the time since the first one.</summary>
    public DateTime GetCurrentSeasonStart(DateTime now) =>
        GetCurrentSeason(now) is { } season ? GetSeasonStart(season, true, now) : FirstSeasonTimeStart;

    public DateTime GetPreviousSeasonStart(DateTime now) =>
        GetPreviousSeason(now) is { } season ? GetSeasonStart(season, true, now) : FirstSeasonTimeStart;

    /// <summary>What the current season's pass gives.</summary>
    public BattlePassSeason? GetBattlePassSeason(DateTime now) => GetCurrentSeason(now)?.BattlePassRewards;

    private DateTime StartIn(int year, StructSchedule season) => GetYearDate(year, season.GetDate(FirstSeasonTimeStart.Year));
}
