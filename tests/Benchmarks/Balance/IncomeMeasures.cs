using Kesh.Content;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures how much a player earns per minute with each way to play, converted to gold. All ways should pay about the
/// same; otherwise, all players would choose the best one.
/// </summary>
/// <remarks>
/// Only gold, gems and cards are counted. Other rewards, such as keys and points for the battle pass, aren't.
/// </remarks>
internal static class IncomeMeasures
{
    private const int Minutes = 400;

    /// <summary>Time that a player needs to choose a card and its cell, in seconds.</summary>
    private const double SecondsPerCard = 2.5;

    /// <summary>
    /// Time between two matches, in seconds. The game shows the result, the rewards and the next opponent.
    /// </summary>
    private const double SecondsBetween = 15;

    /// <summary>
    /// The simulated players: the index of their league in the sorted leagues, and the number of times that they have
    /// upgraded each of their cards.
    /// </summary>
    private static readonly (int League, int Upgrades)[] Players = [(1, 0), (2, 1), (3, 2), (4, 3), (6, 5)];

    private static readonly (string Name, Func<Play, double> Play)[] Ways =
    [
        ("duels", static play => play.Duel()),
        ("pairs", static play => play.Pairs()),
        ("adventure", static play => play.Adventure(int.MaxValue, map: 0)),
        ("its start", static play => play.Adventure(1, map: 0)),
        ("free map", static play => play.Adventure(int.MaxValue, map: 1)),
        ("rare map", static play => play.Adventure(int.MaxValue, map: 2)),
    ];

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        Console.WriteLine($"gold a minute\n{"league",-24}{string.Concat(Ways.Select(static way => $"{way.Name,12}"))}");
        foreach (var (league, upgrades) in Players)
        {
            var player = new AdventurePlayer(storage, storage.SortedLeagues[league], upgrades);
            var incomes = new string[Ways.Length];
            Parallel.For(0, Ways.Length, new ParallelOptions { MaxDegreeOfParallelism = 3 }, way =>
            {
                using var purse = new Purse(storage, player);
                var play = new Play(storage, content, player, purse);
                var seconds = 0d;
                while (seconds < Minutes * 60)
                {
                    seconds += Ways[way].Play(play);
                }

                incomes[way] = $"{purse.Earned / seconds * 60,12:0}";
            });
            Console.WriteLine($"{player.League.Title,-24}{string.Concat(incomes)}");
        }
    }

    /// <param name="seconds">Total length of the fights, in seconds.</param>
    /// <param name="cards">Number of cards that the player's side placed.</param>
    public static double TimeOf(double seconds, int cards, int matches = 1) => seconds + (SecondsPerCard * cards) + (SecondsBetween * matches);

    /// <summary>
    /// Plays matches for one player. The public methods return the time that the player needs, in seconds.
    /// </summary>
    private sealed class Play(Storage storage, FightContent content, AdventurePlayer player, Purse purse)
    {
        private readonly FightRandom _random = new(1);
        private readonly BotDuel _matches = new(storage, content);
        private readonly AdventureTrip _trip = new(storage, content, player, new FightRandom(1));

        public double Duel()
        {
            var rules = FightRules.Create(FightMode.Duel, storage, new FightRulesConf { League = player.League });
            return Time(_matches, () =>
            {
                var (own, left) = _matches.Run(rules, DrawBot(), DrawBot(), rules.FullPlayerLives, _random);
                purse.Book("duel", player.League.GetUsualBots()[0], own > left, rules.FullOpponentLives - left);
            });
        }

        public double Pairs()
        {
            var rules = FightRules.Create(FightMode.Coop, storage, new FightRulesConf { League = player.League });
            return Time(_matches, () =>
            {
                var (own, left) = _matches.Run(rules, [DrawBot(), DrawBot()], [DrawBot(), DrawBot()], rules.FullPlayerLives, _random);
                purse.Book("coop", player.League.GetUsualBots()[0], own > left, rules.FullOpponentLives - left);
            });
        }

        /// <param name="matches">Number of matches after which the player leaves.</param>
        /// <param name="map">Id of the map that the player uses; 0 for none.</param>
        public double Adventure(int matches, int map)
        {
            purse.SetOut(map);
            return Time(_trip.Matches, () => _trip.Run(matches, (bot, isWon) => purse.Book("adventure", bot, isWon, 0)));
        }

        private double Time(BotDuel played, Action play)
        {
            var (matches, cards, seconds) = (purse.Matches, played.Cards, played.Seconds);
            play();
            return TimeOf(played.Seconds - seconds, played.Cards - cards, purse.Matches - matches);
        }

        private BotPlayer DrawBot()
        {
            var bot = _random.Pick(player.League.GetUsualBots());
            return BotPlayer.Create(bot, bot.CastleLevel, 0, _random);
        }
    }
}
