using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>Measures how many matches of an adventure run players win, and how much two runs have in common.</summary>
/// <remarks>
/// An average player should get through the first difficulty in about half of the runs. Each later difficulty should
/// stop a larger share of the players who reach it.
/// </remarks>
internal static class AdventureMeasures
{
    private const int Runs = 200;
    private const int Workers = 2;

    /// <summary>
    /// The simulated players: the index of their league in the sorted leagues, and the number of times that they have
    /// upgraded each of their cards.
    /// </summary>
    private static readonly (int League, int Upgrades)[] Players = [(2, 1), (3, 2), (4, 3), (6, 5)];

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        var settings = storage.AdventureSettings;
        var difficulties = storage.AdventureDifficultys.Values.Select(static entry => entry.Level).Order().ToArray();
        Console.WriteLine(
            $"{"league",-24}{"cards",6}{"castle",8}{string.Concat(
                difficulties.Select(level => $"{$"{level + 1}. won",9}"))}{"matches",9}{"alike",7}");
        foreach (var (league, upgrades) in Players)
        {
            var player = new AdventurePlayer(storage, storage.SortedLeagues[league], upgrades);
            var trips = Enumerable.Range(0, Workers).Select(worker => new AdventureTrip(storage, content, player, new FightRandom(worker))).ToArray();
            var won = new int[Runs];
            Parallel.For(0, Workers, worker =>
            {
                for (var run = worker; run < Runs; run += Workers)
                {
                    won[run] = trips[worker].Run();
                }
            });
            var shares = difficulties.Select(level =>
            {
                var came = won.Count(matches => matches >= level * settings.IncDifficultyAfterMatches);
                var through = won.Count(matches => matches >= int.Min(settings.MaxMatches, (level + 1) * settings.IncDifficultyAfterMatches));
                return came == 0 ? "-" : $"{(double)through / came:P0}";
            });
            var alike = trips[0].Met.Zip(trips[0].Met.Skip(1), static (one, other) => (double)one.Intersect(other).Count() / int.Min(one.Count, other.Count));
            Console.WriteLine(
                $"{player.League.Title,-24}{player.Cards.Count,6}{player.CastleLevel,8}{string.Concat(shares.Select(static share => $"{share,9}"))}"
                + $"{won.Average(),9:0.0}{alike.Average(),7:P0}");
        }
    }
}
