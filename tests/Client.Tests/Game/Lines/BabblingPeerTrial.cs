using System.Globalization;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>One of two players says nonsense all the time. The other fights on to a result, be it against a bot, and his game takes no harm.</summary>
/// <remarks>KESH_BATTLES=30 names how many they fight, KESH_SEED where it begins.</remarks>
public sealed class BabblingPeerTrial
{
    private static readonly int Battles = int.Parse(Environment.GetEnvironmentVariable("KESH_BATTLES") ?? "5", CultureInfo.InvariantCulture);
    private static readonly int Seed = int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1", CultureInfo.InvariantCulture);

    [Fact(Explicit = true)]
    public void Nonsense_harms_nobody()
    {
        using var games = new SeveralGames(2, Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Battles; battle++)
        {
            games.Players[0].Thread.Run(() => games.Players[0].Game.Do("babble"));
            var honest = games.Fight("duel")[1];
            string[] harm = [.. honest.Where(static line => line.Contains("Exception", StringComparison.Ordinal) || line.Contains("failed", StringComparison.Ordinal))];
            var result = Array.Find(honest, static line => line.StartsWith("result", StringComparison.Ordinal));
            Console.Error.WriteLine($"{battle}: {result}, {honest.Count(static line => line.StartsWith("fight", StringComparison.Ordinal))} fights, {honest.Length} lines{string.Concat(harm.Select(static line => $"\n   {line}"))}");
            if (result == null || harm.Length > 0)
            {
                failures.Add($"{battle}:\n{string.Join('\n', honest)}");
            }
        }

        Assert.True(failures.Count == 0, $"{failures.Count} battles:\n{string.Join("\n\n", failures.Take(3))}");
    }
}
