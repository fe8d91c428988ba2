using System.Collections.Concurrent;
using Kesh.Content;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates the first evenings of newcomers who play only duels, and shows how many of them they win and how many
/// players lose five duels in a row.
/// </summary>
internal static class NewcomerMeasures
{
    private const int PlayersOfKind = 200;

    /// <summary>Number of defeats in a row after which many newcomers would give up.</summary>
    private const int Despair = 5;

    /// <summary>Number of duels in which <see cref="Despair"/> is counted.</summary>
    private const int Early = 20;

    /// <summary>First and last duels of the columns, counted from 1.</summary>
    private static readonly (int First, int Last)[] Stretches = [(1, 3), (4, 10), (11, 20), (21, 40)];

    private static readonly Habits[] Players =
    [
        new("ordinary, upgrades after every second duel", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2 },
        new("just fills the front row", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2, Placing = Placing.FrontRow },
        new("good", 30) { Fights = ["duel"], Placing = Placing.Well },
        new("places cards anywhere", 30) { Fights = ["duel"], FightsBetweenUpgrades = 2, Placing = Placing.Anywhere },
        new("places cards anywhere, never upgrades", 30) { Fights = ["duel"], FightsBetweenUpgrades = 0, Placing = Placing.Anywhere },
    ];

    public static void Run()
    {
        // Some of the content is only computed when it is first used, which isn't safe on several threads. So each
        // thread has its own content.
        using var contents = new ThreadLocal<(Storage Storage, FightContent Fights)>(BalanceContent.Load);
        var diaries = new Diary[Players.Length * PlayersOfKind];
        Parallel.ForEach(Partitioner.Create(Enumerable.Range(0, diaries.Length), EnumerablePartitionerOptions.NoBuffering), at =>
        {
            var (storage, content) = contents.Value;
            using var player = new MonthPlayer(storage, Players[at % Players.Length], new PlayedMatches(storage, content, at + 1), at + 1);
            while (player.Diary.Duels.Count < Stretches[^1].Last)
            {
                player.PlayDay();
            }

            diaries[at] = player.Diary;
        });
        Console.WriteLine(
            $"{"duels won by newcomers",-44}{string.Concat(Stretches.Select(static duels => $"{$"{duels.First}-{duels.Last}",8}"))}"
            + $"{$"{Despair} defeats in a row in the first {Early}",40}");
        foreach (var (kind, habits) in Players.Index())
        {
            var own = diaries.Where((_, at) => at % Players.Length == kind).Select(static diary => diary.Duels).ToList();
            Console.WriteLine(
                $"{habits.Name,-44}{string.Concat(Stretches.Select(duels => $"{Share(own, duels.First, duels.Last),8:P0}"))}"
                + $"{own.Average(static duels => Despairs(duels) ? 1d : 0),40:P0}");
        }
    }

    private static double Share(List<List<bool>> players, int first, int last) =>
        players.SelectMany(duels => duels[(first - 1)..last]).Average(static isWon => isWon ? 1d : 0);

    private static bool Despairs(List<bool> duels) =>
        Enumerable.Range(0, Early - Despair + 1).Any(first => !duels.Skip(first).Take(Despair).Contains(true));
}
