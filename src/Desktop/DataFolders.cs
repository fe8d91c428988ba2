using System.Text.RegularExpressions;

namespace Kesh.Desktop;

/// <summary>Where the game keeps its files: in the system's place for them, apart for each player.</summary>
internal static partial class DataFolders
{
    private const string UsualProfile = "main";

    /// <summary>Bytes without which no player's data could grow.</summary>
    private const int LeastRoom = 1024 * 1024;

    /// <summary>What all players share, such as pictures drawn once.</summary>
    public static string Shared { get; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Kesh");

    /// <summary>Of what all games have done last.</summary>
    public static string Logs { get; } = Path.Combine(Shared, "logs");

    /// <summary>Pictures as they were drawn for this window's size; made anew when they are gone.</summary>
    public static string Art { get; } = Path.Combine(Shared, "art");

    /// <summary>Also made anew.</summary>
    public static string Sounds { get; } = Path.Combine(Shared, "sounds");

    /// <summary>
    /// Why the game can't keep anything there, or none: without its files every start would make a new player. On a full disk what the
    /// game can make again gives way to them.
    /// </summary>
    public static string? FindProblem(Options options)
    {
        if (options.IsFresh || TryWrite(options) == null)
        {
            return null;
        }

        foreach (var folder in (ReadOnlySpan<string>)[Art, Sounds])
        {
            try
            {
                Directory.Delete(folder, recursive: true);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // It isn't there, or it's the same trouble.
            }
        }

        return TryWrite(options);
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

    /// <summary>A folder that is there may still take nothing.</summary>
    private static string? TryWrite(Options options)
    {
        var probe = "";
        try
        {
            probe = Path.Combine(Find(options), $"probe-{Environment.ProcessId}");
            File.WriteAllBytes(probe, new byte[LeastRoom]);
            return null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return error.Message;
        }
        finally
        {
            if (File.Exists(probe))
            {
                File.Delete(probe);
            }
        }
    }

    /// <summary>Windows keeps these for itself.</summary>
    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex DeviceName();
}
