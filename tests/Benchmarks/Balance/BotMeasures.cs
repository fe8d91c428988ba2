using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Whether bots grow with the leagues: those of each league against those of the next, on both sides of the field. The
/// higher ones should win 55 to 70 % of their duels.
/// </summary>
internal static class BotMeasures
{
    private const int Duels = 1000;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        Console.WriteLine($"{"leagues",-44}{"higher wins",12}{"rounds",8}");
        foreach (var (lower, higher) in storage.SortedLeagues.Zip(storage.SortedLeagues.Skip(1)))
        {
            var (won, rounds) = (0d, 0);
            var gate = new Lock();
            Parallel.For(0, Environment.ProcessorCount, worker =>
            {
                var random = new FightRandom(worker);
                var duel = new BotDuel(storage, content, lower);
                var sum = 0d;
                for (var i = worker; i < Duels; i += Environment.ProcessorCount)
                {
                    var (weak, strong) = (random.Pick(lower.Bots).Bot!, random.Pick(higher.Bots).Bot!);
                    sum += i % 2 == 0 ? duel.Run(strong, weak, random) : 1 - duel.Run(weak, strong, random);
                }

                lock (gate)
                {
                    won += sum;
                    rounds += duel.Rounds;
                }
            });
            Console.WriteLine($"{lower.Title + " - " + higher.Title,-44}{won / Duels,12:P1}{(double)rounds / Duels,8:0.0}");
        }
    }
}
