namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// One of several players sends wrong messages all the time. All others must be able to finish their battle, if
/// necessary against bots, and their games must not fail.
/// </summary>
/// <remarks><see cref="Trial"/> describes the environment variables.</remarks>
public sealed class BabblingPeerTrial
{
    [Theory(Explicit = true)]
    [InlineData("duel", 2)]
    [InlineData("coop", 4)]
    public void A_player_who_sends_nonsense_harms_no_other_game(string mode, int people)
    {
        using var games = new SeveralGames(people, Trial.Seed);
        var failures = new List<string>();
        games.Players[0].Do("babble");
        for (var battle = 0; battle < Trial.Battles; battle++)
        {
            foreach (var honest in games.Fight(mode)[1..])
            {
                string[] harm =
                [
                    .. honest.Where(static line =>
                        line.Contains("Exception", StringComparison.Ordinal) || line.Contains("failed", StringComparison.Ordinal))
                ];
                var result = Array.Find(honest, static line => line.StartsWith("result", StringComparison.Ordinal));
                Console.Error.WriteLine($"{mode} {battle}: {result}, {honest.Count(static line =>
                    line.StartsWith("fight", StringComparison.Ordinal))} fights, {honest.Length} lines{Trial.Indent(harm)}");
                if (result == null || harm.Length > 0)
                {
                    failures.Add($"{mode} {battle}:\n{string.Join('\n', honest)}");
                }
            }
        }

        Assert.True(failures.Count == 0, $"{failures.Count} players:\n{string.Join("\n\n", failures.Take(3))}");
    }
}
