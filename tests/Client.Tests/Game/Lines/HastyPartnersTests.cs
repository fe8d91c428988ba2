namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Two partners use their hands hastily in co-op battles. After a pause, the hand must be complete, the next card can
/// be placed, and both players must see the same units on their half of the field.
/// </summary>
public sealed class HastyPartnersTests
{
    [Fact]
    public void Hasty_partners_keep_complete_hands_and_see_the_same_units() => Play([1], ("winRoundsCount", 1), ("maxRoundsCount", 1));

    /// <summary>KESH_SEEDS sets the seeds, for example KESH_SEEDS=100-200. Each is a whole battle.</summary>
    [Fact(Explicit = true)]
    public void Hasty_partners_keep_complete_hands_and_see_the_same_units_in_many_battles() => Play(QuickSeries.ReadSeeds("1-50"));

    private static void Play(IEnumerable<int> seeds, params (string Setting, int Value)[] rules)
    {
        using var games = new SeveralGames(typeof(HastyPartner), isDev: false, count: 2, seed: 1, rules);
        var (failures, looks) = (new List<string>(), 0);
        foreach (var seed in seeds)
        {
            foreach (var (i, player) in games.Players.Index())
            {
                player.Line.Delay = seed % 3 * 200;
                player.Do($"hurry {(2 * seed) + i}");
            }

            var told = games.Fight("coop", _ => CompareFields());
            if (!Trial.SawTheSame(told) || !GetSeen(told[0]).SequenceEqual(GetSeen(told[1])) || told.Exists(static lines => Array.Exists(lines, IsFault)))
            {
                failures.Add($"Seed {seed}\n{Trial.Describe(told)}");
            }
        }

        Console.Error.WriteLine($"{nameof(HastyPartnersTests)}: {looks} hands were complete, {failures.Count} battles failed");
        Trial.AssertNone(failures);
        Assert.True(looks > 0, "No player has looked at their hand");

        // When a player has found their hand complete, both tell what they see on the field.
        void CompareFields()
        {
            var complete = games.Players.Sum(static player => player.Game.Told.Count(static line => line == HastyPartner.Complete));
            if (complete > looks)
            {
                looks = complete;
                games.DoAll("look at the field");
            }
        }
    }

    private static IEnumerable<string> GetSeen(string[] told) => told.Where(static line => line.StartsWith("sees", StringComparison.Ordinal));

    /// <summary>It is no fault that the game logs an error when a player points out too many cells.</summary>
    private static bool IsFault(string line) => line.StartsWith("fault", StringComparison.Ordinal)
        || (line.StartsWith("error", StringComparison.Ordinal) && !line.Contains("/ShowPingIfNeeded/", StringComparison.Ordinal));
}
