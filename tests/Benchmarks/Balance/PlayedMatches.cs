/*
 * Plays the duels, pair matches and adventures of a simulated player with bots on both sides, and
 * turns each into a Match with its result, rounds and time. Play picks the method by type. Duels
 * and pair matches run on one shared BotDuel, whose totals keep growing, so Time takes the
 * difference before and after each match; Adventure does the same with the totals of its trip. The
 * matches also share one random generator, so a seed gives the same results only if the calls come
 * in the same order.
 */
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Server.Month;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>Plays the matches of simulated players by the game's own rules.</summary>
internal sealed class PlayedMatches(Storage storage, FightContent content, int seed) : IMatches
{
    private readonly FightRandom _random = new(seed);
    private readonly BotDuel _matches = new(storage, content);

    /// <summary>A bot of the highest league, which rarely chooses a bad cell.</summary>
    private readonly Bot _strongest = storage.SortedLeagues[^1].Bots[^1].Bot!;

    /// <summary>
    /// Only a duel uses the opponent, which must not be null then. Types other than "duel" and
    /// "coop" count as adventures.
    /// </summary>
    public IEnumerable<Match> Play(string type, MonthPlayer player, Bot? opponent) => type switch
    {
        "duel" => [Duel(player, opponent!)],
        "coop" => [Pairs(player)],
        _ => Adventure(player),
    };

    private static List<CardInfo> Learned(IEnumerable<(Cards Card, int Level)> cards) =>
        [.. cards.Select(static card => new CardInfo(card.Card, card.Card.Id, card.Level))];

    /// <summary>
    /// The deck is the first DeckSize cards in the order of player.Cards. Habits that don't place
    /// well get a newly picked bot for each match.
    /// </summary>
    private BotPlayer Self(MonthPlayer player) => new(
        player.Habits.Placing == Placing.Well ? _strongest : _random.Pick(player.Bots),
        Learned(player.Cards.Take(storage.GameSettings.DeckSize)),
        player.CastleLevel)
    { Placing = player.Habits.Placing };

    private BotPlayer Draw(Bot bot) => BotPlayer.Create(bot, bot.CastleLevel, 0, _random);

    private Match Duel(MonthPlayer player, Bot opponent)
    {
        var rules = FightRules.Create(FightMode.Duel, storage, new FightRulesConf { League = player.League, Bot = opponent });
        return Time(opponent.Id, () => _matches.Run(rules, Self(player), Draw(opponent), rules.FullPlayerLives, _random));
    }

    private Match Pairs(MonthPlayer player)
    {
        var rules = FightRules.Create(FightMode.Coop, storage, new FightRulesConf { League = player.League });
        BotPlayer Other() => Draw(_random.Pick(player.Bots));
        // The match is booked under the first of the player's bots, whichever bots were drawn.
        return Time(
            player.Bots[0].Id, () => _matches.Run(rules, [Self(player), Other()], [Other(), Other()], rules.FullPlayerLives, _random));
    }

    private IEnumerable<Match> Adventure(MonthPlayer player)
    {
        var trip = new AdventureTrip(storage, content, new AdventurePlayer(player.League, Learned(player.Cards), player.CastleLevel), _random);
        var matches = new List<Match>();
        var (seconds, cards, rounds) = (0d, 0, 0);
        trip.Run(finished: (bot, isWon) =>
        {
            var played = trip.Matches;
            // If the trip had 3 rounds after the last match and has 5 now, this match gets the
            // last two.
            matches.Add(new Match(
                bot.Id, isWon, played.Rounds[rounds..], IncomeMeasures.TimeOf(played.Seconds - seconds, played.Cards - cards)));
            (seconds, cards, rounds) = (played.Seconds, played.Cards, played.Rounds.Count);
        });
        return matches;
    }

    private Match Time(int bot, Func<(int Own, int Left)> play)
    {
        // Must be read before play runs, which adds to these totals. A tie counts as not won.
        var (seconds, cards, rounds) = (_matches.Seconds, _matches.Cards, _matches.Rounds.Count);
        var (own, left) = play();
        return new Match(bot, own > left, _matches.Rounds[rounds..], IncomeMeasures.TimeOf(_matches.Seconds - seconds, _matches.Cards - cards));
    }
}
