/*
 * Checks how season starts follow from a yearly schedule of day-month entries and the start of the
 * first season. Each test has the Seasons helper build settings from JSON over a shared, empty
 * Storage, then asks for the season around a given moment. Date keeps the moments in UTC, so
 * results don't depend on the machine's time zone.
 */
using Kesh.Content.Economy;

namespace Kesh.Content.Tests;

public class SeasonTests
{
    /// <summary>
    /// The entries read day first, so "01-03" is 1 March. They have no brackets because Seasons
    /// puts them into the array.
    /// </summary>
    private const string FourSeasons =
        """{"dateTime": "01-03 00:00:00"}, {"dateTime": "01-06 00:00:00"}, {"dateTime": "01-09 00:00:00"}, {"dateTime": "01-12 00:00:00"}""";

    private readonly Storage _storage = new();

    /// <summary>
    /// A start day already belongs to its own season, as 2024-06-01 shows. In January the current
    /// season is the one that began in the previous December.
    /// </summary>
    [Theory]
    [InlineData("2024-07-15", "2024-06-01", "2024-09-01", "2024-03-01")]
    [InlineData("2024-12-20", "2024-12-01", "2025-03-01", "2024-09-01")]
    [InlineData("2025-01-10", "2024-12-01", "2025-03-01", "2024-09-01")]
    [InlineData("2024-06-01", "2024-06-01", "2024-09-01", "2024-03-01")]
    [InlineData("2023-04-01", "2023-03-01", "2023-06-01", null)]
    public void Seasons_start_on_the_scheduled_days_of_each_year(string now, string current, string next, string? previous)
    {
        var seasons = Seasons(FourSeasons, "2023-03-01");

        Assert.Equal(Date(current), seasons.GetCurrentSeasonStart(Date(now)));
        Assert.Equal(Date(next), seasons.GetNextSeasonStart(Date(now)));
        Assert.Equal(previous is null, seasons.GetPreviousSeason(Date(now)) is null);
        // Without a previous season, the start falls back to that of the first season.
        Assert.Equal(Date(previous ?? "2023-03-01"), seasons.GetPreviousSeasonStart(Date(now)));
    }

    [Fact]
    public void The_first_season_has_no_previous_season_even_after_new_year() =>
        Assert.Null(Seasons(FourSeasons, "2023-12-01").GetPreviousSeason(Date("2024-01-10")));

    [Fact]
    public void A_season_still_starts_in_a_year_that_lacks_its_day()
    {
        var leap = Seasons("""{"dateTime": "29-02 10:00:00"}""", "2024-01-01");
        Assert.Equal(Date("2025-02-28").AddHours(10), leap.GetNextSeasonStart(Date("2025-01-01")));

        // 29 February moves to the 28th in a common year, but a day that no year has gives 1
        // January.
        var wrong = Seasons("""{"dateTime": "31-02 00:00:00"}""", "2024-01-01");
        Assert.Equal(Date("2026-01-01"), wrong.GetNextSeasonStart(Date("2025-05-05")));
    }

    [Fact]
    public void Without_a_schedule_there_is_no_current_or_previous_season()
    {
        var seasons = Seasons("", "2023-03-01");
        Assert.Null(seasons.GetCurrentSeason(Date("2024-01-01")));
        Assert.Null(seasons.GetPreviousSeason(Date("2024-01-01")));
        Assert.Null(seasons.GetBattlePassSeason(Date("2024-01-01")));
    }

    private static DateTime Date(string text) => DateTime.SpecifyKind(DateTime.Parse(text), DateTimeKind.Utc);

    private SeasonSettings Seasons(string schedule, string first) => new(_storage, Data.Of(
        $$"""{"schedule": [{{schedule}}], "firstSeasonTimeStart": {{(Date(first) - DateTime.UnixEpoch).TotalSeconds}}}"""));
}
