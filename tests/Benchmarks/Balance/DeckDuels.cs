using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Plays whole duels between random decks. In each duel, all cards are upgraded equally far, and both sides place their
/// cards like bots of the upper leagues.
/// </summary>
internal static class DeckDuels
{
    private const int Duels = 20000;
    private const int FirstLeague = 5;

    /// <summary>Number of upgrades of a common card. Rarer cards have fewer but larger upgrades.</summary>
    private const int Levels = 12;

    /// <summary>
    /// Returns, for each card, how often a deck with it beats one without it. A draw counts as half a victory.
    /// </summary>
    public static Dictionary<int, double> Run(Storage storage, FightContent content, int[] cards)
    {
        var counts = cards.ToDictionary(static id => id, static _ => (Won: 0d, Duels: 0));
        var leagues = storage.SortedLeagues.Where(static league => league.Ord >= FirstLeague).ToArray();
        var castles = Enumerable.Range(0, Levels + 1).Select(level => AdventurePlayer.FindCastleLevel(storage, cards.Select(id => Learn(id, level)))).ToArray();
        var workers = Environment.ProcessorCount / 2;
        Parallel.For(0, workers, worker =>
        {
            var (random, dice) = (new FightRandom(worker + 1), new Random(worker));
            var duel = new BotDuel(storage, content);
            var drawn = (int[])cards.Clone();
            for (var i = worker; i < Duels; i += workers)
            {
                var level = i / workers % (Levels + 1);
                var league = leagues[dice.Next(leagues.Length)];
                var rules = FightRules.Create(FightMode.Duel, storage, new FightRulesConf { League = league });
                var (one, other) = (Draw(), Draw());
                var (blue, red) = duel.Run(rules, Play(one), Play(other), rules.FullPlayerLives, random);
                var won = (Math.Sign(blue - red) + 1) / 2d;
                lock (counts)
                {
                    Count(one.Except(other), won);
                    Count(other.Except(one), 1 - won);
                }

                BotPlayer Play(int[] deck) => new(random.Pick(league.GetUsualBots()), [.. deck.Select(id => Learn(id, level))], castles[level]);
            }

            int[] Draw()
            {
                dice.Shuffle(drawn);
                return drawn[..storage.GameSettings.DeckSize];
            }
        });
        return counts.ToDictionary(static entry => entry.Key, static entry => entry.Value.Won / entry.Value.Duels);

        CardInfo Learn(int id, int level)
        {
            var (card, rarity) = (storage.Cards[id], storage.Cards[id].Rarity!);
            return new CardInfo(card, id, rarity.StartLevel + (level * rarity.Upgrades.Count / Levels));
        }

        void Count(IEnumerable<int> held, double won)
        {
            foreach (var id in held)
            {
                counts[id] = (counts[id].Won + won, counts[id].Duels + 1);
            }
        }
    }
}
