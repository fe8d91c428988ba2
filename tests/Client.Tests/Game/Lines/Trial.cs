using System.Globalization;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>What the long trials of battles have in common.</summary>
/// <remarks>KESH_BATTLES=30 names how many they play, of each trouble if there are several, KESH_SEED where it begins, KESH_TROUBLE="cut,sleep" which of them come.</remarks>
internal static class Trial
{
    public static int Battles { get; } = int.Parse(Environment.GetEnvironmentVariable("KESH_BATTLES") ?? "5", CultureInfo.InvariantCulture);

    public static int Seed { get; } = int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1", CultureInfo.InvariantCulture);

    public static string[] ChooseTroubles(params string[] all) => Environment.GetEnvironmentVariable("KESH_TROUBLE")?.Split(',') ?? all;

    /// <summary>The line is cut for eight seconds, or the game stands still for six.</summary>
    public static void Trouble(SeveralGames.Seat who, string trouble, double seconds)
    {
        switch (trouble)
        {
            case "cut":
                who.Line.IsCut = seconds is > 0 and < 8;
                break;
            case "sleep":
                who.IsAsleep = seconds is > 0 and < 6;
                break;
        }
    }

    public static bool SawTheSame(List<string[]> told) =>
        told.TrueForAll(lines => SeveralGames.GetCommon(lines).SequenceEqual(SeveralGames.GetCommon(told[0])));

    /// <param name="told">By each of them.</param>
    /// <param name="usual">How lines begin that belong to this trouble.</param>
    public static string[] GetStrange(List<string[]> told, params string[] usual) =>
    [
        // On a slow line partners may choose the same cell, and all leave the same unit out.
        .. told.SelectMany(SeveralGames.GetStrange).Where(static line => !line.Contains("left out: somebody stands", StringComparison.Ordinal))
            .Where(line => !usual.Any(begin => line.StartsWith(begin, StringComparison.Ordinal))),
    ];

    /// <summary>As lines of a report.</summary>
    public static string Indent(string[] lines) => string.Concat(lines.Select(static line => $"\n   {line}"));

    public static string Describe(List<string[]> told) => string.Join("\n\n", told.Select(static lines => string.Join('\n', lines)));

    public static void AssertNone(List<string> failures) =>
        Assert.True(failures.Count == 0, $"{failures.Count} battles:\n{string.Join("\n\n", failures.Take(8))}");
}
