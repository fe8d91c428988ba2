using Kesh.Content.Battle;

namespace Kesh.Server.Month;

/// <summary>Chooses the results of matches at random, so that a month takes only a moment.</summary>
/// <param name="chance">Probability that the player wins a match.</param>
internal sealed class DrawnMatches(int seed, double chance) : IMatches
{
    /// <summary>Probability that the player loses no fighter in a round that they win.</summary>
    private const double FlawlessShare = 0.23;

    private readonly Random _random = new(seed);

    public IEnumerable<Match> Play(string type, MonthPlayer player, Bot? opponent)
    {
        foreach (var bot in type == "adventure" ? player.FindAdventureBots() : [opponent ?? player.Bots[0]])
        {
            var isWon = _random.NextDouble() < chance;
            var rounds = Enumerable.Range(0, 4).Select(round => DrawRound(isWon ? round > 0 : round == 0)).ToList();
            yield return new Match(bot.Id, isWon, rounds, 100);
            if (!isWon)
            {
                yield break;
            }
        }
    }

    private Round DrawRound(bool isWon) => new(isWon, isWon && _random.NextDouble() < FlawlessShare ? 0 : 3);
}
