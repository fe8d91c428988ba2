using System.Collections.Concurrent;
using Kesh.Content;
using Kesh.Server.Month;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates players over more than a year, and prints every task that can't be done, every offer that is of no use and
/// every reward that is lost. There should be none.
/// </summary>
internal static class YearMeasures
{
    private const int Evenings = 400;

    /// <summary>Number of evenings without any progress after which a task counts as impossible.</summary>
    private const int Patience = 25;

    /// <summary>
    /// Number of days for which players who come every tenth day stay away now and then, which is longer than letters
    /// last.
    /// </summary>
    private const int LongAbsence = 35;

    private static readonly Habits[] Players =
    [
        new("15 minutes a day", 15) { PicksAskedCards = true, LeavesLastRewards = true },
        new("an hour a day", 60) { PicksAskedCards = true, BuysPass = true },
        new("an hour every tenth day", 60) { PicksAskedCards = true, LeavesLastRewards = true, DaysBetween = 10 },
        new("complete cards, 15 minutes a day", 15) { PicksAskedCards = true, HasCompleteCards = true },
    ];

    /// <returns>Whether nothing was found.</returns>
    public static bool Run()
    {
        // Some of the content is only computed when it is first used, which isn't safe on several threads. So each
        // player has their own content.
        var watches = new YearWatch[Players.Length];
        Parallel.ForEach(Partitioner.Create(Enumerable.Range(0, Players.Length), EnumerablePartitionerOptions.NoBuffering), at =>
        {
            var storage = BalanceContent.Load().Storage;
            using var player = new MonthPlayer(storage, Players[at], new DrawnMatches(at + 1, 0.57), at + 1);
            watches[at] = new YearWatch(storage, player, Patience);
            for (var evening = 1; evening <= Evenings / Players[at].DaysBetween; evening++)
            {
                player.LeavesRewards = Players[at].DaysBetween > 1 && evening % 4 == 0;
                watches[at].PlayEvening();
                if (player.LeavesRewards)
                {
                    // The rewards are now in letters, which expire before the player comes back.
                    watches[at].LookIn();
                    player.Clock.Now += TimeSpan.FromDays(LongAbsence);
                }
            }
        });
        foreach (var (habits, watch) in Players.Zip(watches))
        {
            Console.WriteLine($"\n{habits.Name}");
            Print("tasks that can't be done", watch.ImpossibleTasks);
            Print("offers that are of no use", watch.UselessOffers);
            Print("rewards that are lost", watch.LostRewards);
        }

        return Array.TrueForAll(watches, static watch => watch.ImpossibleTasks.Count + watch.UselessOffers.Count + watch.LostRewards.Count == 0);
    }

    private static void Print(string title, SortedDictionary<string, List<int>> findings)
    {
        Console.WriteLine($"  {title}: {(findings.Count == 0 ? "none" : findings.Count)}");
        foreach (var (what, days) in findings)
        {
            Console.WriteLine($"    {what}: {days.Count} times, first on day {days[0]}");
        }
    }
}
