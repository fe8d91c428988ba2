using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Simulation.Modes;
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
                var duel = new BotDuel(storage, content);
                var rules = FightRules.Create(FightMode.Duel, storage, new FightRulesConf { League = lower });
                var sum = 0d;
                for (var i = worker; i < Duels; i += Environment.ProcessorCount)
                {
                    BotPlayer[] players = [Draw(higher), Draw(lower)];
                    var (blue, red) = duel.Run(rules, players[i % 2], players[1 - (i % 2)], rules.FullPlayerLives, random);
                    sum += (Math.Sign(i % 2 == 0 ? blue - red : red - blue) + 1) / 2d;
                }

                lock (gate)
                {
                    won += sum;
                    rounds += duel.Rounds;
                }

                BotPlayer Draw(Leagues league)
                {
                    var bot = random.Pick(league.Bots).Bot!;
                    return BotPlayer.Create(bot, bot.CastleLevel, 0, random);
                }
            });
            Console.WriteLine($"{lower.Title + " - " + higher.Title,-44}{won / Duels,12:P1}{(double)rounds / Duels,8:0.0}");
        }
    }
}
