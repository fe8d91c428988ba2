/*
 * For each league, random decks are drawn from the cards available there, scored in a few fights
 * against other random decks, and ranked by that score. The ranking only selects: a high place may
 * be luck among so many decks, so the selected ones fight again, longer, for the printed shares.
 * One row per league results.
 */
namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures whether players can use any card they like. In each league, every card should be in some deck that can win
/// against average decks, and no card should be in all of the best decks.
/// </summary>
internal static class DeckMeasures
{
    private const int Decks = 600;
    private const int FirstFights = 40;
    private const int MoreFights = 200;
    private const int Best = 20;
    private const double Enough = 0.45;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        Console.WriteLine($"{"league",-24}{"cards",6}{"worst card's best deck",44}{"best decks win",16}  in all of them");
        foreach (var league in storage.SortedLeagues)
        {
            // Relies on the leagues being sorted by rating, since the first higher one ends the
            // pool. An id listed twice would make ToDictionary throw below.
            var cards = storage.SortedLeagues.TakeWhile(other => other.Rating <= league.Rating).SelectMany(static other => other.Cards)
                .Where(id => storage.Cards[id].ShowInDeck).ToArray();
            var size = int.Min(storage.GameSettings.DeckSize, cards.Length);
            var level = storage.SortedLeagues.ToList().IndexOf(league);
            var decks = new (int[] Cards, double Share)[Decks];
            Parallel.For(0, Decks, new ParallelOptions { MaxDegreeOfParallelism = Environment.ProcessorCount / 2 }, i =>
            {
                // Seeding by index keeps a deck's draws independent of thread scheduling; each
                // iteration writes only its own slot, so no lock is needed.
                var random = new Random(i);
                var deck = Draw(cards, size, random);
                decks[i] = (deck, Try(new BalanceFight(storage, content), deck, FirstFights, random));
            });
            var ranked = decks.OrderByDescending(static deck => deck.Share).ToList();
            var fight = new BalanceFight(storage, content);
            var dice = new Random(1);
            // Max throws if no deck holds a card, so Decks must be large enough to cover the pool.
            var bestOf = cards.ToDictionary(static id => id, id => ranked.Where(deck => deck.Cards.Contains(id)).Take(3)
                .Max(deck => Try(fight, deck.Cards, MoreFights, dice)));
            var worst = bestOf.MinBy(static entry => entry.Value);
            var best = ranked.Take(Best).ToList();
            // With a pool no larger than a deck, every deck holds all cards, which would say
            // nothing.
            var always = cards.Length > size ? cards.Where(id => best.TrueForAll(deck => deck.Cards.Contains(id))).Select(NameOf).ToList() : [];
            Console.WriteLine(
                $"{league.Title,-24}{cards.Length,6}{$"{NameOf(worst.Key)} {worst.Value:P0}{(worst.Value < Enough ? " (!)" : "")}",44}"
                + $"{best.Average(deck => Try(fight, deck.Cards, MoreFights, dice)),16:P0}  {(always.Count == 0 ? "-" : string.Join(", ", always))}");

            double Try(BalanceFight with, int[] deck, int fights, Random random) =>
                Enumerable.Range(0, fights).Average(_ => with.Run(deck, Draw(cards, size, random), level, random));

            string NameOf(int id) => storage.Cards[id].Title;
        }
    }

    private static int[] Draw(int[] cards, int size, Random random)
    {
        // Shuffle works in place, and parallel iterations share the pool.
        var drawn = (int[])cards.Clone();
        random.Shuffle(drawn);
        return drawn[..size];
    }
}
