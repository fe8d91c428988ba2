using System.Collections.Concurrent;
using Kesh.Content;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates the first evenings of newcomers who play only duels, and compares how many they win with the goals in
/// assets/PACE.md.
/// </summary>
internal static class NewcomerMeasures
{
    /// <summary>Number of defeats in a row after which many newcomers would give up.</summary>
    private const int LongStreak = 5;

    /// <summary>Number of duels among which long streaks of defeats count.</summary>
    private const int EarlyDuels = 20;

    /// <summary>First and last duels of the table's columns. The tutorial's duel isn't counted.</summary>
    private static readonly (int First, int Last)[] Stretches = [(1, 3), (4, 10), (11, 20), (21, 40)];

    private static readonly Kind[] Kinds =
    [
        new(new("ordinary, upgrades after every second duel", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2 }, 0.55, 0.1),
        new(new("just fills the front row", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2, Placing = Placing.FrontRow }, 0.55, 0.1),
        new(new("good, upgrades after every duel", 30) { Fights = ["duel"], Placing = Placing.Well }, 0.55, 0.1),
        new(new("places cards anywhere", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2, Placing = Placing.Anywhere }, 0.4, 0.25),
        new(new("places cards anywhere, never upgrades", 30) { Fights = ["duel"], FightsBetweenUpgrades = 0, Placing = Placing.Anywhere }, 0.25, 0.65),
    ];

    /// <param name="players">Number of players of each kind.</param>
    public static void Run(int players)
    {
        // Some of the content is only computed when it is first used, which isn't safe on several threads. So each
        // thread has its own content.
        using var contents = new ThreadLocal<(Storage Storage, FightContent Fights)>(BalanceContent.Load);
        var duels = new List<bool>[Kinds.Length * players];
        Parallel.ForEach(Partitioner.Create(Enumerable.Range(0, duels.Length), EnumerablePartitionerOptions.NoBuffering), at =>
        {
            var (storage, content) = contents.Value;
            using var player = new MonthPlayer(storage, Kinds[at % Kinds.Length].Habits, new PlayedMatches(storage, content, at + 1), at + 1);
            while (player.Diary.Duels.Count < Stretches[^1].Last)
            {
                player.PlayDay();
            }

            duels[at] = player.Diary.Duels;
        });
        Console.WriteLine(
            $"{"duels won by newcomers",-43}{string.Concat(Stretches.Select(static stretch => $"{$"{stretch.First}-{stretch.Last}",8}"))}"
            + $"  {LongStreak} defeats in a row in the first {EarlyDuels}");
        for (var i = 0; i < Kinds.Length; i++)
        {
            Print(Kinds[i], [.. duels.Where((_, at) => at % Kinds.Length == i)]);
        }
    }

    private static void Print(Kind kind, List<bool>[] players)
    {
        var shares = Array.ConvertAll(Stretches, stretch => Share(players, stretch));
        var streaks = players.Average(static duels => HasLongStreak(duels) ? 1d : 0);
        Console.WriteLine(
            $"{kind.Habits.Name,-43}{string.Concat(shares.Select(share => $"{share,5:P0}{(share < kind.LeastWon ? "(!)" : "   ")}"))}"
            + $"  {streaks:P0}{(streaks > kind.MostStreaks ? "(!)" : "")}");
    }

    private static double Share(List<bool>[] players, (int First, int Last) stretch) =>
        players.SelectMany(duels => duels[(stretch.First - 1)..stretch.Last]).Average(static isWon => isWon ? 1d : 0);

    private static bool HasLongStreak(List<bool> duels) =>
        Enumerable.Range(0, EarlyDuels - LongStreak + 1).Any(first => !duels.Slice(first, LongStreak).Contains(true));

    /// <param name="LeastWon">Share of the duels in each column that such players should win at least.</param>
    /// <param name="MostStreaks">Share of such players that may have a long streak of defeats.</param>
    private sealed record Kind(Habits Habits, double LeastWon, double MostStreaks);
}
