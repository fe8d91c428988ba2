using System.Collections.Concurrent;
using Kesh.Content;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates players over many months and compares their progress with the goals in assets/PACE.md.
/// <see cref="MonthMeasures"/> is the short form.
/// </summary>
internal static class PaceMeasures
{
    private const int PlayersOfKind = 8;

    /// <summary>Number of days that one line of the table sums up.</summary>
    private const int Stretch = 15;

    /// <summary>Number of days after which the goal for the duels of experienced players applies.</summary>
    private const int FirstLateDay = 90;

    private static readonly Dictionary<string, Habits> Players = new()
    {
        ["quarter"] = new("15 minutes a day", 15),
        ["hour"] = new("an hour a day", 60),
        ["duels"] = new("an hour a day, only duels", 60) { Fights = ["duel"] },
    };

    /// <param name="days">Length of the simulation. Goals that need more days are left out.</param>
    /// <param name="names">Kinds of players to simulate; empty for all.</param>
    public static void Run(int days, string[] names)
    {
        var kinds = Players.Where(kind => names.Length == 0 || names.Contains(kind.Key)).Select(static kind => kind.Value).ToArray();
        var diaries = new Diary[kinds.Length * PlayersOfKind];

        // Some of the content is only computed when it is first used, which isn't safe on several threads. So each
        // thread has its own content.
        using var contents = new ThreadLocal<(Storage Storage, FightContent Fights)>(BalanceContent.Load);
        Parallel.ForEach(
            Partitioner.Create(
                Enumerable.Range(0, diaries.Length).OrderByDescending(at => kinds[at / PlayersOfKind].Minutes),
                EnumerablePartitionerOptions.NoBuffering),
            new ParallelOptions { MaxDegreeOfParallelism = Math.Max(1, Environment.ProcessorCount / 2) },
            at =>
            {
                var seed = (at % PlayersOfKind) + 1;
                var (storage, content) = contents.Value;
                using var player = new MonthPlayer(storage, kinds[at / PlayersOfKind], new PlayedMatches(storage, content, seed), seed);
                for (var day = 0; day < days; day++)
                {
                    player.PlayDay();
                }

                diaries[at] = player.Diary;
            });
        for (var kind = 0; kind < kinds.Length; kind++)
        {
            var own = diaries[(kind * PlayersOfKind)..((kind + 1) * PlayersOfKind)];
            Console.WriteLine($"\n{kinds[kind].Name}: {PlayersOfKind} players, seeds 1 to {PlayersOfKind}");
            PrintStretches(own, days);
            PrintGoals(own, days);
        }
    }

    private static void PrintStretches(Diary[] diaries, int days)
    {
        Console.WriteLine($"  {"days",-9}{"league",7}{"rating",7}{"duels",7}{"won",6}{"levels",8}{"gold",8}{"next two upgrades",19}{"gems",7}");
        for (var first = 0; first < days; first += Stretch)
        {
            var last = Math.Min(first + Stretch, days) - 1;
            int Middle(Func<Diary.Day, int> value) => diaries.Select(diary => value(diary.Days[last])).Order().ElementAt(diaries.Length / 2);
            var (played, won) = Count(diaries, first, last);
            Console.WriteLine(
                $"  {$"{first + 1}-{last + 1}",-9}{Middle(static day => day.League),7}{Middle(static day => day.Rating),7}"
                + $"{played,7}{(double)won / played,6:P0}{Middle(static day => day.Levels),8}"
                + $"{Middle(static day => day.Gold),8}{Middle(static day => day.NextUpgrades),19}{Middle(static day => day.Gems),7}");
        }
    }

    private static void PrintGoals(Diary[] diaries, int days)
    {
        if (days >= 3)
        {
            var weakest = Enumerable.Range(0, days - 2).Select(first => (First: first, Share: Share(diaries, first, first + 2)))
                .MinBy(static three => three.Share);
            PrintGoal($"duels won on the worst three days, {weakest.First + 1} to {weakest.First + 3}", weakest.Share, 0.38, 1);
        }

        if (days > FirstLateDay)
        {
            PrintGoal($"duels won from day {FirstLateDay + 1} on", Share(diaries, FirstLateDay, days - 1), 0.55, 0.7);
        }

        // Days on which all of the player's cards are complete are left out, because there is nothing to save for.
        var rich = diaries.SelectMany(static diary => diary.Days).Where(static day => day.NextUpgrades > 0)
            .Average(static day => day.Gold > day.NextUpgrades ? 1 : 0);
        PrintGoal("evenings that leave more gold than the next two upgrades cost", rich, 0, 0.25);
    }

    private static void PrintGoal(string what, double share, double least, double most)
    {
        var goal = (least, most) switch { (0, _) => $"at most {most:P0}", (_, 1) => $"at least {least:P0}", _ => $"{least:P0} to {most:P0}" };
        Console.WriteLine($"  {what}: {share:P1}; goal {goal}{(share >= least && share <= most ? "" : " (!)")}");
    }

    private static double Share(Diary[] diaries, int first, int last)
    {
        var (played, won) = Count(diaries, first, last);
        return played > 0 ? (double)won / played : 1;
    }

    /// <summary>
    /// Counts the duels that were played and won on certain days. Leaves out a new player's first duels, because they
    /// are made easy.
    /// </summary>
    private static (int Played, int Won) Count(Diary[] diaries, int first, int last)
    {
        var duels = diaries.SelectMany(diary => diary.Days[first..(last + 1)]).SelectMany(static day => day.RealDuels.Values).ToList();
        return (duels.Sum(static league => league.Played), duels.Sum(static league => league.Won));
    }
}
