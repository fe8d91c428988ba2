using System.Collections.Concurrent;
using Kesh.Content;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates the first month of players with different habits, who play every evening. The tables show how far they
/// get, what they earn and pay, and how long nothing new happens.
/// </summary>
/// <remarks>
/// The matches and the server are real. One player may be lucky, so there are many of each kind. The table of days
/// mostly shows median values, and the table of sources shows averages.
/// </remarks>
internal static class MonthMeasures
{
    private const int Days = 30;

    /// <summary>
    /// Number of players of each kind. Only the first <see cref="Stayers"/> of them play for the whole month.
    /// </summary>
    private const int Beginners = 40;

    private const int Stayers = 8;

    private static readonly Habits[] Players =
    [
        new("a beginner, 15 minutes a day", 15),
        new("a regular, an hour a day", 60),
        new("a frugal one, 10 minutes, no videos", 10) { WatchesVideos = false, Fights = ["duel"] },
        new("one who just fills the front row, 15 minutes a day", 15) { Placing = Placing.FrontRow },
        new("one who buys the pass, an hour a day", 60) { BuysPass = true },
        new("one who does only what pays best, an hour a day", 60) { Fights = [] },
    ];

    public static void Run()
    {
        // Some of the content is only computed when it is first used, which isn't safe on several threads. So each
        // thread has its own content.
        using var contents = new ThreadLocal<(Storage Storage, FightContent Fights)>(BalanceContent.Load);
        var diaries = new Diary[Players.Length * Beginners];

        // Players who stay for the whole month take longest. They come first; otherwise, one thread would still be busy
        // with them when the others have finished.
        Parallel.ForEach(Partitioner.Create(Enumerable.Range(0, diaries.Length), EnumerablePartitionerOptions.NoBuffering), at =>
        {
            var (seed, kind) = Math.DivRem(at, Players.Length);
            var (storage, content) = contents.Value;
            using var player = new MonthPlayer(storage, Players[kind], new PlayedMatches(storage, content, at + 1), at + 1);
            for (var day = 0; day < (seed < Stayers ? Days : DaysOfFirstHour(Players[kind])); day++)
            {
                player.PlayDay();
            }

            diaries[at] = player.Diary;
        });
        for (var kind = 0; kind < Players.Length; kind++)
        {
            var own = diaries.Where((_, at) => at % Players.Length == kind).ToArray();
            Console.WriteLine($"\n{Players[kind].Name}");
            PrintFirstHour(own);
            PrintDuels(own);
            PrintDays(own[..Stayers]);
            PrintSources(own[..Stayers]);
        }
    }

    private static int DaysOfFirstHour(Habits habits) => (int)Math.Ceiling(60d / habits.Minutes);

    private static void PrintFirstHour(Diary[] diaries)
    {
        var dull = Rank(diaries, static diary => FindGap(diary, static _ => true));
        var old = Rank(diaries, static diary => FindGap(diary, static moment => moment.IsNew));
        Console.WriteLine(
            $"  in the first hour at most {Middle(dull):0.0} minutes without anything new or a reward, for one of ten {Most(dull):0.0}; "
            + $"without anything new {Middle(old):0.0}, {Most(old):0.0}");
        var usual = diaries.OrderBy(static diary => FindGap(diary, static _ => true)).ElementAt(diaries.Length / 2);
        Console.WriteLine("  " + string.Join(
            ", ", usual.Moments.TakeWhile(static moment => moment.Minute < 60).Select(static moment => $"{moment.Minute:0} {moment.What}")));
    }

    private static void PrintDuels(Diary[] diaries)
    {
        var leagues = diaries.SelectMany(static diary => diary.Days).SelectMany(static day => day.RealDuels).GroupBy(static duels => duels.Key);
        Console.WriteLine("  duels won after the easy ones, by league: " + string.Join(
            ", ", leagues.OrderBy(static league => league.Key).Select(static league =>
            $"{league.Key}: {(double)league.Sum(static duels => duels.Value.Won) / league.Sum(static duels => duels.Value.Played):P0}"
            + $" of {league.Sum(static duels => duels.Value.Played)}")));
    }

    private static void PrintDays(Diary[] diaries)
    {
        Console.WriteLine(
            $"  {"day",3}{"league",7}{"rating",7}{"cards",6}{"levels",7}{"duels",6}{"won",6}{"gold",7}{"in",7}{"out",7}{"gems",6}{"in",5}{"out",5}"
            + $"{"taken",6}{"learned",8}{"new",4}{"dull min",9}{"lacks",7}");
        for (var i = 0; i < Days; i++)
        {
            double Of(Func<Diary.Day, double> value) => Middle(Rank(diaries, diary => value(diary.Days[i])));
            var lacks = Of(static day => day.Lacks);
            Console.WriteLine(
                $"  {i + 1,3}{Of(static day => day.League),7}{Of(static day => day.Rating),7}{Of(static day => day.Cards),6}{Of(static day => day.Levels),7}"
                + $"{Of(static day => day.Duels),6}"
                + $"{diaries.Sum(diary => diary.Days[i].WonDuels) / (double)Math.Max(1, diaries.Sum(diary => diary.Days[i].Duels)),6:P0}"
                + $"{Of(static day => day.Gold),7}{Of(static day => day.GoldIn),7}{Of(static day => day.GoldOut),7}"
                + $"{Of(static day => day.Gems),6}{Of(static day => day.GemsIn),5}{Of(static day => day.GemsOut),5}"
                + $"{Of(static day => day.Rewards),6}{Of(static day => day.Upgrades),8}{Of(static day => day.News),4}{Of(static day => day.Dull),9:0.0}"
                + $"{(lacks < 0 ? "cards" : $"{lacks}"),7}");
        }

        var days = diaries.SelectMany(static diary => diary.Days).ToList();
        Console.WriteLine(
            $"  days without anything new: {(double)days.Count(static day => day.News == 0) / days.Count:P0}; "
            + $"league after the month: {string.Join(" ", diaries.Select(static diary => diary.Today.League).Order())}");
    }

    private static void PrintSources(Diary[] diaries)
    {
        Console.WriteLine($"  {"from or for",-18}{"times",6}{"minutes",8}{"gold",8}{"gems",7}{"cards",8}{"worth",8}{"a minute",9}");
        foreach (var source in diaries.SelectMany(static diary => diary.Sources).Distinct().Order(StringComparer.Ordinal))
        {
            var flow = new Diary.Flow();
            Array.ForEach(diaries, diary => flow.Add(diary.Sum(source)));
            Console.WriteLine(
                $"  {source,-18}{flow.Times / diaries.Length,6}{flow.Seconds / 60 / diaries.Length,8:0}"
                + $"{flow.Gold / diaries.Length,8}{flow.Gems / diaries.Length,7}"
                + $"{flow.Cards / diaries.Length,8}{flow.Worth / diaries.Length,8:0}{(flow.Seconds > 0 ? $"{flow.Worth / flow.Seconds * 60:0}" : "-"),9}");
        }

        Console.WriteLine(
            "  a minute with keys, maps and the ladder: "
            + string.Join(", ", Diary.Fights.Select(fight => $"{fight} {diaries.Average(diary => diary.PerMinute(fight)):0}"))
            + $"; quests, events and pass pay "
            + $"{diaries.Sum(static diary => diary.Worth("quests", "career", "events", "pass"))
                / diaries.Sum(static diary => diary.Worth(Diary.Fights)):0.0}"
            + " times what fights themselves do");
    }

    /// <summary>
    /// Returns the longest part of a player's first hour in which nothing happens that <paramref name="counts"/>
    /// accepts, in minutes.
    /// </summary>
    private static double FindGap(Diary diary, Func<(double Minute, string What, bool IsNew), bool> counts)
    {
        var minutes = diary.Moments.Where(counts).Select(static moment => moment.Minute).Where(static minute => minute < 60).Append(60).ToList();
        return minutes.Prepend(0).Zip(minutes, static (one, next) => next - one).Max();
    }

    private static double[] Rank(Diary[] diaries, Func<Diary, double> value) => [.. diaries.Select(value).Order()];

    private static double Middle(double[] ranked) => ranked[ranked.Length / 2];

    /// <summary>Returns the value that nine of ten players don't exceed.</summary>
    private static double Most(double[] ranked) => ranked[ranked.Length * 9 / 10];
}
