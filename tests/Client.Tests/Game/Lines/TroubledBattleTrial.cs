using System.Globalization;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Battles in which somebody's line is cut for eight seconds, or everybody's at once, or his game stands still for a while or for a whole round;
/// and others in which somebody gives up, leaves or loses his power. Whatever happens, whoever is there plays on with whom he had, and everybody comes home.
/// </summary>
/// <remarks>KESH_BATTLES=30 names how often each trouble comes, KESH_SEED where it begins, KESH_TROUBLE="cut,sleep" which of them come.</remarks>
public sealed class TroubledBattleTrial
{
    private static readonly int Battles = int.Parse(Environment.GetEnvironmentVariable("KESH_BATTLES") ?? "5", CultureInfo.InvariantCulture);
    private static readonly int Seed = int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1", CultureInfo.InvariantCulture);

    private static readonly string[] Troubles =
        Environment.GetEnvironmentVariable("KESH_TROUBLE")?.Split(',') ?? ["cut", "cut all", "sleep", "sleep long", "give up", "leave", "die"];

    [Theory(Explicit = true)]
    [InlineData("duel", 2)]
    [InlineData("coop", 4)]
    public void Everybody_who_is_there_plays_on(string mode, int people)
    {
        var random = new Random(Seed);
        using var games = new SeveralGames(people, Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Battles * Troubles.Length; battle++)
        {
            var trouble = Troubles[battle % Troubles.Length];
            var (at, who) = (random.NextDouble() * 150, games.Players[random.Next(people)]);
            Array.ForEach(games.Players, player => player.Line.Delay = 0.02 + (random.NextDouble() * 0.2));
            var told = games.Fight(mode, seconds =>
            {
                if (trouble == "cut all")
                {
                    Array.ForEach(games.Players, player => Trouble(player, "cut", seconds - at));
                }
                else
                {
                    Trouble(who, trouble, seconds - at);
                }
            });
            Array.ForEach(games.Players, static player => (player.IsAsleep, player.Line.IsCut) = (false, false));
            var isLeft = trouble is "give up" or "leave" or "die";
            List<string[]> others = [.. told.Where((_, i) => !isLeft || games.Players[i] != who)];
            var strange = others.SelectMany(SeveralGames.GetStrange)
                // On a slow line partners may choose the same cell, and all leave the same unit out.
                .Where(static line => !line.Contains("left out: somebody stands", StringComparison.Ordinal)).Where(line => !isLeft || !line.StartsWith("bot for", StringComparison.Ordinal)).ToArray();
            var isSame = others.TrueForAll(lines => SeveralGames.GetCommon(lines).SequenceEqual(SeveralGames.GetCommon(others[0])));
            var hasResult = others.TrueForAll(static lines => lines.Any(static line => line.StartsWith("result", StringComparison.Ordinal)));
            Console.Error.WriteLine($"{mode} {battle}: {who.Name} {trouble} at {at:F0} s{(isSame ? "" : ", NOT THE SAME")}{(hasResult ? "" : ", NO RESULT")}{string.Concat(strange.Select(static line => $"\n   {line}"))}");
            if (!isSame || !hasResult || strange.Length > 0)
            {
                failures.Add($"{battle}: {who.Name} {trouble} at {at:F0} s\n{string.Join("\n\n", told.Select(static lines => string.Join('\n', lines)))}");
            }
        }

        Assert.True(failures.Count == 0, $"{failures.Count} battles:\n{string.Join("\n\n", failures.Take(8))}");
    }

    private static void Trouble(SeveralGames.Seat who, string trouble, double seconds)
    {
        switch (trouble)
        {
            case "cut":
                who.Line.IsCut = seconds is > 0 and < 8;
                break;
            case "sleep":
                who.IsAsleep = seconds is > 0 and < 6;
                break;
            case "sleep long":
                // Nobody waits so long for a master.
                who.IsAsleep = seconds is > 0 and < 45 && (who.IsAsleep || !who.Game.IsMaster);
                break;
            case "die":
                who.IsAsleep = who.Line.IsCut = seconds is > 0 and < 30;
                break;
            case not null when seconds is > 0 and <= SeveralGames.FrameSeconds && who.Game.Told[^1] != "at home":
                who.Thread.Run(() => who.Game.Do(trouble));
                break;
        }
    }
}
