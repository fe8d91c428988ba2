/*
 * Plays simulated rounds on parallel workers and prints tables of how often cards win, how much
 * damage they deal and how long fights last. Run loads the content and starts the workers, which
 * share two locked tallies while each keeps a fight recorder of its own. Print needs the finished
 * recorders, because it merges their damage, buffs, lengths and faults with the tallies and the
 * shares from the deck duels. Rounds comes last and stands apart: it plays fresh fights whose
 * results reach neither the tallies nor the card table.
 */
using Kesh.Content;
using Kesh.Content.Battle.Talents;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures how strong each card is compared with the others. A card is fair if the side that has it wins 50 % of the
/// time.
/// </summary>
/// <remarks>
/// The most important figure is <c>decks</c>: how often a random deck with the card wins a whole duel against a deck
/// without it. The other figures come from single rounds: in <c>trios</c>, three copies of a card fight against three
/// of another; in <c>squads</c>, each side has seven random cards. The table of pairs shows which cards help each
/// other.
/// </remarks>
internal static class BalanceMeasures
{
    /// <summary>
    /// Both bounds are inclusive. A card whose deck share lies outside them is marked with (!) in
    /// the table.
    /// </summary>
    private const double LeastShare = 0.43;
    private const double MaxShare = 0.58;
    private const int TriosOfPair = 12;
    private const int SquadFights = 24000;
    private const int SquadSize = 7;
    private const int Levels = 12;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        var cards = storage.Cards.Values.Where(card => card.ShowInDeck).Select(card => card.Id).ToArray();
        var trios = new Tally();
        var squads = new Tally();
        var fights = new List<BalanceFight>();
        Parallel.For(
            0,
            Environment.ProcessorCount / 2,
            worker =>
            {
                // Random is not thread-safe, so each worker has its own, seeded with its index.
                // The draws therefore depend on the number of workers.
                var random = new Random(worker);
                var fight = new BalanceFight(storage, content);
                lock (fights)
                {
                    fights.Add(fight);
                }

                // The stride must equal the number of workers given to Parallel.For. Otherwise
                // fights would be skipped or played twice.
                var share = Environment.ProcessorCount / 2;
                for (var i = worker; i < cards.Length * cards.Length * TriosOfPair; i += share)
                {
                    // Decodes the index into an ordered pair. With 50 cards, i = 1300 gives pair
                    // 108, so card 8 is Blue and card 2 is Red. Each pair of different cards thus
                    // meets 12 times on either side, and a card also meets itself, which adds 1
                    // win per 2 fights and pulls its share towards 50 %.
                    var (one, other) = (cards[i / TriosOfPair % cards.Length], cards[i / TriosOfPair / cards.Length]);
                    var won = fight.Run([one, one, one], [other, other, other], 0, random);
                    trios.Add([one], won);
                    trios.Add([other], 1 - won);
                }

                for (var i = worker; i < SquadFights; i += share)
                {
                    var (blue, red) = (Draw(cards, random), Draw(cards, random));
                    // Cycles through levels 0 to 12. BalanceFight divides by 12 to scale them to
                    // the upgrades of a card, so 12 stands for fully upgraded.
                    var won = fight.Run(blue, red, i % (Levels + 1), random);
                    squads.Add(blue, won);
                    squads.Add(red, 1 - won);
                }
            });
        // The winners of these fights are ignored, so modifiers don't distort the tallies. Their
        // buffs, damage, lengths and faults still count in the report.
        var modified = new BalanceFight(storage, content);
        var dice = new Random(1);
        foreach (var modifier in content.Talents.Values.Where(talent => talent.Trigger == CardTalents.ConfStruct.TriggersE.PreFight))
        {
            for (var i = 0; i < 20; i++)
            {
                modified.Run(Draw(cards, dice), Draw(cards, dice), 0, dice, modifier);
            }
        }

        fights.Add(modified);
        Print(storage, cards, DeckDuels.Run(storage, content, cards), trios, squads, fights);
        Rounds(storage, content, cards);
    }

    /// <summary>
    /// Draws with replacement, so a squad can hold the same card more than once.
    /// </summary>
    private static int[] Draw(int[] cards, Random random, int size = SquadSize) =>
        [.. Enumerable.Range(0, size).Select(_ => cards[random.Next(cards.Length)])];

    /// <summary>Shows how the squads grow from round to round in the first league, and when the castles fall.</summary>
    private static void Rounds(Storage storage, FightContent content, int[] cards)
    {
        Console.WriteLine($"\n{"round",-8}{"cards",6}{"castle",8}{"falls",7}{"after",8}");
        var random = new Random(1);
        var league = storage.Leagues.Values.First();
        var (size, castle) = (0, storage.CastleSettings.Levels[0].Hp);
        for (var round = 0; round < league.Rounds.Count; round++)
        {
            var rules = league.Rounds[round];
            // Both squads grow as if their side had won each round before. If a round starts with
            // 5 summons and grants 2 for a win, and the next starts with 3, the sizes are 5 and
            // 10.
            size += rules.StartSummons + (round > 0 ? league.Rounds[round - 1].WinSummons : 0);
            var hp = (int)(rules.CastleHpMod * castle);
            var fight = new BalanceFight(storage, content);
            for (var i = 0; i < 200; i++)
            {
                fight.Run(Draw(cards, random, size), Draw(cards, random, size), 0, random, castleHp: hp);
            }

            // A fight counts as decided by a fallen castle if it ended more than 0.1 s before the
            // round's timer. The list is sorted because the median is read from its middle below.
            var fallen = fight.Lengths.Where(length => length < rules.FightTimer - 0.1).Order().ToArray();
            Console.WriteLine($"{round + 1,-8}{size,6}{hp,8}{fallen.Length / 200d,7:P0}{(fallen.Length > 0 ? fallen[fallen.Length / 2] : 0),6:0} s");
        }
    }

    private static void Print(Storage storage, int[] cards, Dictionary<int, double> decks, Tally trios, Tally squads, List<BalanceFight> fights)
    {
        var damage = cards.ToDictionary(id => id, id => fights.Sum(fight => fight.Damage.GetValueOrDefault(id)));
        Console.WriteLine($"{"card",-20}{"rarity",-8}{"decks",7}{"trios",7}{"squads",8}{"damage",8}");
        foreach (var id in cards.OrderByDescending(id => decks[id]))
        {
            var card = storage.Cards[id];
            // Damage is relative to the average card, which has 1.00. Among 50 cards, one that
            // deals 4 % of the damage shows 2.00.
            Console.WriteLine(
                $"{card.Title,-20}{card.Rarity!.Rarity,-8}{decks[id],7:P1}{trios.Share(id),7:P0}{squads.Share(id),8:P1}"
                + $"{(double)damage[id] * cards.Length / damage.Values.Sum(),8:0.00}"
                + (decks[id] is >= LeastShare and <= MaxShare ? "" : " (!)"));
        }

        Console.WriteLine($"Decks with a card should win {LeastShare:P0} to {MaxShare:P0}");

        Console.WriteLine("\nTogether better than the two alone:");
        foreach (var (one, other, gain) in squads.Pairs(cards).Take(12))
        {
            Console.WriteLine($"  {storage.Cards[one].Title} + {storage.Cards[other].Title}: {gain:+0.0%;-0.0%}");
        }

        var seen = fights.SelectMany(fight => fight.BuffsSeen).ToHashSet();
        var unseen = storage.CardBuffs.Values.Where(buff => !seen.Contains(buff.Id)).Select(buff => buff.Title);
        Console.WriteLine($"\nBuffs that nobody ever got: {string.Join(", ", unseen)}");
        // Sorted, so that the 10th, 50th and 90th percentiles can be read by index: 20, 100 and
        // 180 of 200 fights.
        var lengths = fights.SelectMany(fight => fight.Lengths).Order().ToArray();
        Console.WriteLine(
            $"A castle falls after {lengths[lengths.Length / 10]:0} to {lengths[lengths.Length * 9 / 10]:0} s, half of the time within "
            + $"{lengths[lengths.Length / 2]:0} s");
        // Groups faults by the text after the first colon, so that lines differing only in their
        // prefix count as one. Without a colon, IndexOf returns -1 and the whole line is the key.
        foreach (var fault in fights.SelectMany(fight => fight.Faults).GroupBy(line => line[(line.IndexOf(':') + 1)..]).Take(5))
        {
            Console.WriteLine($"Fault, {fault.Count()} times: {fault.First()}");
        }
    }

    /// <summary>Counts the victories of each card, and of each pair of cards that fought on the same side.</summary>
    private sealed class Tally
    {
        /// <summary>
        /// The smaller id comes first in a key. A key with the same id twice holds the card's own
        /// record.
        /// </summary>
        private readonly Dictionary<(int, int), (double Won, int Fights)> _counts = [];

        public void Add(int[] side, double won)
        {
            // Copies of a card count once per fight, and the order gives each pair a single key.
            var cards = side.Distinct().Order().ToArray();
            lock (_counts)
            {
                for (var i = 0; i < cards.Length; i++)
                {
                    // Starting at i rather than i + 1 also records the card by itself.
                    for (var j = i; j < cards.Length; j++)
                    {
                        var (sum, fights) = _counts.GetValueOrDefault((cards[i], cards[j]));
                        _counts[(cards[i], cards[j])] = (sum + won, fights + 1);
                    }
                }
            }
        }

        public double Share(int card) => Share(card, card);

        /// <summary>
        /// The gain is the pair's share beyond what both cards' separate leads over 50 % add up to.
        /// Cards with 60 % and 55 % should reach 65 % together, so a share of 70 % is a gain of 5
        /// %.
        /// </summary>
        public IEnumerable<(int One, int Other, double Gain)> Pairs(int[] cards) =>
            from one in cards
            from other in cards
            where one < other
            let gain = Share(one, other) - (Share(one) + Share(other) - 0.5)
            orderby gain descending
            select (one, other, gain);

        private double Share(int one, int other)
        {
            var (won, fights) = _counts.GetValueOrDefault((one, other));
            // A draw adds half a win. Without any fights, the share is a neutral 50 %, which also
            // avoids dividing by zero.
            return fights > 0 ? won / fights : 0.5;
        }
    }
}
