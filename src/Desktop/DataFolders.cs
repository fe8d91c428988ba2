using System.Text.RegularExpressions;

namespace Kesh.Desktop;

/// <summary>Where the game keeps its files: in the system's place for them, apart for each player.</summary>
internal static partial class DataFolders
{
    private const string UsualProfile = "main";

    /// <summary>What all players share, such as pictures drawn once.</summary>
    public static string Shared { get; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Kesh");

    /// <summary>Of what all games have done last.</summary>
    public static string Logs { get; } = Path.Combine(Shared, "logs");

    /// <summary>Why the game can't keep anything there, or none: without its files every start would make a new player.</summary>
    public static string? FindProblem(Options options)
    {
        if (options.IsFresh)
        {
            return null;
        }

        try
        {
            // A folder that is there may still take nothing.
            var probe = Path.Combine(Find(options), $"probe-{Environment.ProcessId}");
            File.WriteAllBytes(probe, [0]);
            File.Delete(probe);
            return null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return $"The game can't keep its files: {error.Message}";
        }
    }

    /// <summary>A folder of the player's own, or an empty one for this time alone.</summary>
    public static string Find(Options options) => options.IsFresh
        ? Directory.CreateTempSubdirectory("kesh-").FullName
        : Directory.CreateDirectory(Path.Combine(Shared, "players", options.Profile ?? UsualProfile)).FullName;

    /// <summary>At the end: removes what was for this time alone.</summary>
    public static void Leave(Options options, string folder)
    {
        if (options.IsFresh)
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Whether a folder can bear the name on every system.</summary>
    public static bool IsProfile(string name) => name.Length is > 0 and <= 40 && char.IsAsciiLetterOrDigit(name[0])
        && name.All(static c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_') && !DeviceName().IsMatch(name);

    /// <summary>Windows keeps these for itself.</summary>
    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex DeviceName();
}
