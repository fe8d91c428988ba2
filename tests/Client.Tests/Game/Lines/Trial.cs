using System.Globalization;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>Helpers and settings that the long trials of battles share.</summary>
/// <remarks>
/// Environment variables: KESH_BATTLES=30 sets the number of battles for each kind of trouble. KESH_TROUBLE="cut,sleep"
/// chooses the kinds, and KESH_SEED sets the seed.
/// </remarks>
internal static class Trial
{
    public static int Battles { get; } = int.Parse(Environment.GetEnvironmentVariable("KESH_BATTLES") ?? "5", CultureInfo.InvariantCulture);

    public static int Seed { get; } = int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1", CultureInfo.InvariantCulture);

    public static string[] ChooseTroubles(params string[] all) => Environment.GetEnvironmentVariable("KESH_TROUBLE")?.Split(',') ?? all;

    /// <summary>
    /// Disturbs a player for a while: "cut" cuts their line for eight seconds, "sleep" stops their game for six. Must
    /// be called in every frame.
    /// </summary>
    /// <param name="seconds">Time since the trouble began, in seconds; negative before.</param>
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

    /// <summary>Returns whether a game has reported a line that starts like this.</summary>
    public static bool Has(string[] told, string begin) => Array.Exists(told, line => line.StartsWith(begin, StringComparison.Ordinal));

    public static bool SawTheSame(List<string[]> told) =>
        told.TrueForAll(lines => SeveralGames.GetCommon(lines).SequenceEqual(SeveralGames.GetCommon(told[0])));

    /// <param name="told">Lines that each game has reported.</param>
    /// <param name="usual">Beginnings of lines that are normal with this trouble.</param>
    public static string[] GetStrange(List<string[]> told, params string[] usual) =>
    [
        .. told.SelectMany(SeveralGames.GetStrange).Where(line => !usual.Any(begin => line.StartsWith(begin, StringComparison.Ordinal))),
    ];

    public static string Indent(string[] lines) => string.Concat(lines.Select(static line => $"\n   {line}"));

    public static string Describe(List<string[]> told) => string.Join("\n\n", told.Select(static lines => string.Join('\n', lines)));

    public static void AssertNone(List<string> failures) =>
        Assert.True(failures.Count == 0, $"{failures.Count} battles:\n{string.Join("\n\n", failures.Take(8))}");
}
