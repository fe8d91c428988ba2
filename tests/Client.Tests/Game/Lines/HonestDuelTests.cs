namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Two honest players fight duels on slow lines. In half of the rounds, they place their last card at the last moment.
/// Both must see the same fights, and neither may be taken for a liar or be replaced by a bot.
/// </summary>
/// <remarks>
/// Environment variables for the long trial: KESH_DUELS=200 sets the number of duels, and KESH_SEED sets the seed. If
/// KESH_WORST is set, all lines have the longest delay and lose the most packets.
/// </remarks>
public sealed class HonestDuelTests
{
    /// <summary>Longest interruption of a line, in seconds. The other side gives up the line after ten.</summary>
    private const double LongestCut = 6.7;

    [Fact]
    public void Two_games_on_slow_lines_see_the_same_fights() => Play(duels: 2, seed: 2, static duel => duel == 1 ? (300, 5) : (700, 10));

    [Fact(Explicit = true)]
    public void Both_games_see_the_same_fights_in_two_hundred_duels() => Play(
        int.Parse(Environment.GetEnvironmentVariable("KESH_DUELS") ?? "200"), int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1"),
        Environment.GetEnvironmentVariable("KESH_WORST") != null ? _ => (700, 30) : null);

    /// <summary>
    /// One player's connection fails again and again. Each failure is short enough that the player doesn't count as
    /// gone.
    /// </summary>
    [Fact(Explicit = true)]
    public void A_hundred_short_network_failures_replace_no_player_and_change_no_result()
    {
        var random = new Random(Trial.Seed);
        using var games = new SeveralGames(2, Trial.Seed);
        var line = games.Players[1].Line;
        for (var cuts = 0; cuts < 100;)
        {
            var change = 0d;
            var told = games.Fight("duel", seconds =>
            {
                if (seconds >= change)
                {
                    line.IsCut = !line.IsCut;
                    cuts += line.IsCut ? 1 : 0;
                    change = seconds + 0.3 + (random.NextDouble() * (line.IsCut ? LongestCut : 3));
                }
            });
            line.IsCut = false;
            Console.Error.WriteLine($"{cuts} cuts, {SeveralGames.GetCommon(told[0])[^1]}");
            Assert.True(Trial.SawTheSame(told) && Trial.GetStrange(told).Length == 0, Trial.Describe(told));
        }
    }

    private static string FindDifference(List<string[]> told) =>
        string.Concat(told[0].Zip(told[1]).Where(static pair => pair.First != pair.Second).Take(1)
            .Select(static pair => $"\n   {pair.First}\n   {pair.Second}"));

    /// <param name="getLine">
    /// Returns the line for a duel: the delay in one direction, in milliseconds, and the percentage of lost packets. If
    /// null, each player gets a random line.
    /// </param>
    private static void Play(int duels, int seed, Func<int, (int Delay, int Loss)>? getLine = null)
    {
        var random = new Random(seed);
        using var games = duels > 10 ? new SeveralGames(2, seed) : new SeveralGames(2, seed, ("winRoundsCount", 2), ("maxRoundsCount", 3));
        var failures = new List<string>();
        for (var duel = 1; duel <= duels; duel++)
        {
            foreach (var player in games.Players)
            {
                (player.Line.Delay, player.Line.Loss) = getLine?.Invoke(duel) ?? (random.Next(20, 700), random.Next(31));
            }

            var lines = string.Join(" | ", games.Players.Select(static player => $"{player.Line.Delay} ms, {player.Line.Loss} %"));
            var begin = games.Now;
            var told = games.Fight("duel");
            var common = told.ConvertAll(SeveralGames.GetCommon);
            string[] strange = [.. told.SelectMany(SeveralGames.GetStrange)];
            var isSame = Trial.Has(common[0], "result") && common[0].SequenceEqual(common[1]);
            if (duels > 10)
            {
                Console.Error.WriteLine($"{duel}: {lines}, {games.Now - begin:F0} s, {common[0][^1]}{(isSame ? "" : ", NOT THE SAME")}"
                    + $"{FindDifference(common)}{string.Concat(strange.Select(static line => $"\n   {line}"))}");
            }

            if (!isSame || strange.Length > 0)
            {
                failures.Add($"{duel}: {lines}\n{string.Join("\n\n", told.Select(static lines => string.Join('\n', lines)))}");
            }
        }

        Assert.True(failures.Count == 0, $"{failures.Count} of {duels} duels:\n{string.Join("\n\n", failures.Take(3))}");
    }
}
