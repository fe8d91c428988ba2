using System.Text.RegularExpressions;

namespace Kesh.Desktop;

/// <summary>The folders in which the game keeps its files. Each player has their own.</summary>
internal static partial class DataFolders
{
    private const string UsualProfile = "main";

    /// <summary>Disk space that must be free, in bytes. Otherwise the player's data couldn't grow.</summary>
    private const int LeastRoom = 1024 * 1024;

    /// <summary>Folder for files that all players share, such as drawn pictures.</summary>
    public static string Shared { get; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Kesh");

    public static string Logs { get; } = Path.Combine(Shared, "logs");

    /// <summary>
    /// Folder for pictures that were drawn for this window's size. They are drawn again if they are missing.
    /// </summary>
    public static string Art { get; } = Path.Combine(Shared, "art");

    /// <summary>Folder for sounds, which are also created again if they are missing.</summary>
    public static string Sounds { get; } = Path.Combine(Shared, "sounds");

    /// <summary>
    /// Returns why the game can't write the player's files, or null if it can. If it can't, every start would create a
    /// new player. Makes room on a full disk by deleting drawn pictures and sounds.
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
                // The folder doesn't exist, or it can't be deleted for the same reason.
            }
        }

        return TryWrite(options);
    }

    /// <summary>Returns the player's folder. With --fresh, each call creates an empty temporary folder.</summary>
    public static string Find(Options options) => options.IsFresh
        ? Directory.CreateTempSubdirectory("kesh-").FullName
        : Directory.CreateDirectory(Path.Combine(Shared, "players", options.Profile ?? UsualProfile)).FullName;

    /// <summary>Call it at the end of the game. Deletes a temporary folder.</summary>
    public static void Leave(Options options, string folder)
    {
        if (options.IsFresh)
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>Whether the name can be used for a folder on every system.</summary>
    public static bool IsProfile(string name) => name.Length is > 0 and <= 40 && char.IsAsciiLetterOrDigit(name[0])
        && name.All(static c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_') && !DeviceName().IsMatch(name);

    /// <summary>
    /// Writes a file to test the player's folder, because an existing folder may be full or locked. Returns the error
    /// message, or null if it worked.
    /// </summary>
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

    /// <summary>Names that Windows reserves for devices.</summary>
    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex DeviceName();
}
