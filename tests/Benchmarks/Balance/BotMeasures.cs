using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures whether a new player wins about 70 % of the first duels, and whether bots become stronger from league to
/// league.
/// </summary>
/// <remarks>
/// The bots of each league play against those of the next one. The higher league should win 60 to 80 % of these duels,
/// because players become stronger too.
/// </remarks>
internal static class BotMeasures
{
    private const int Duels = 1000;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        var first = storage.SortedLeagues[0];
        Console.WriteLine($"{"a newcomer against",-44}{"wins",12}{"rounds",8}");
        var newcomer = new BotPlayer(
            storage.GameSettings.DefaultBot!, [.. first.Cards.Select(id => new CardInfo(storage.Cards[id]))], 1)
        { Placing = Placing.FrontRow };
        foreach (var bot in first.GetUsualBots().Prepend(storage.GameSettings.FirstDuelsBot!))
        {
            Measure(
                storage, content, $"{bot.Title} ({bot.Id})", new FightRulesConf { League = first, Bot = bot },
                (_, random) => (newcomer, Draw([bot], random), false));
        }

        Console.WriteLine($"{"leagues",-44}{"higher wins",12}{"rounds",8}");
        foreach (var (lower, higher) in storage.SortedLeagues.Zip(storage.SortedLeagues.Skip(1)))
        {
            Measure(storage, content, $"{lower.Title} - {higher.Title}", new FightRulesConf { League = lower }, (i, random) =>
            {
                var (strong, weak) = (Draw(higher.GetUsualBots(), random), Draw(lower.GetUsualBots(), random));
                return i % 2 == 0 ? (strong, weak, false) : (weak, strong, true);
            });
        }
    }

    private static BotPlayer Draw(List<Bot> bots, FightRandom random)
    {
        var bot = random.Pick(bots);
        return BotPlayer.Create(bot, bot.CastleLevel, 0, random);
    }

    /// <param name="title">Text that names the opponents in the table.</param>
    /// <param name="pair">
    /// Returns the players of a duel, given its number. Red's victories are counted if <c>IsRed</c> is true, otherwise
    /// Blue's.
    /// </param>
    private static void Measure(
        Storage storage, FightContent content, string title, FightRulesConf conf, Func<int, FightRandom, (BotPlayer Blue, BotPlayer Red, bool IsRed)> pair)
    {
        var (won, rounds) = (0d, 0);
        var gate = new Lock();
        Parallel.For(0, Environment.ProcessorCount, worker =>
        {
            var random = new FightRandom(worker);
            var duel = new BotDuel(storage, content);
            var rules = FightRules.Create(FightMode.Duel, storage, conf);
            var sum = 0d;
            for (var i = worker; i < Duels; i += Environment.ProcessorCount)
            {
                var (one, other, isRed) = pair(i, random);
                var (blue, red) = duel.Run(rules, one, other, rules.FullPlayerLives, random);
                sum += (Math.Sign(isRed ? red - blue : blue - red) + 1) / 2d;
            }

            lock (gate)
            {
                won += sum;
                rounds += duel.Rounds.Count;
            }
        });
        Console.WriteLine($"{title,-44}{won / Duels,12:P1}{(double)rounds / Duels,8:0.0}");
    }
}
