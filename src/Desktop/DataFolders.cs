using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// The folders in which the game keeps its files: one for each player, and others that players share.
/// </summary>
internal static partial class DataFolders
{
    private const string UsualProfile = "main";

    /// <summary>
    /// Disk space that must be free when the game starts, in bytes. With less, the player's data couldn't grow.
    /// </summary>
    private const int LeastRoom = 1024 * 1024;

    private const string Probe = "probe-";

    /// <summary>
    /// Age at which a test file can be deleted. Writing one takes far less time, so its game must have been killed.
    /// </summary>
    private static readonly TimeSpan AgeOfLeftProbe = TimeSpan.FromMinutes(1);

    /// <summary>The game's main folder, with files that players share and a folder for each player.</summary>
    public static string Shared { get; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Kesh");

    public static string Logs { get; } = Path.Combine(Shared, "logs");

    /// <summary>Folder for pictures that the game has drawn. If a picture is missing, it is drawn again.</summary>
    public static string Art { get; } = Path.Combine(Shared, "art");

    /// <summary>Folder for sounds that the game has created. If a sound is missing, it is created again.</summary>
    public static string Sounds { get; } = Path.Combine(Shared, "sounds");

    /// <summary>
    /// Checks whether the game can write the player's files; with --fresh, only whether there is a folder for them. If
    /// the first attempt fails, deletes all drawn pictures and sounds, because the disk may be full, and tries again.
    /// Returns the error message, or null if there is none.
    /// </summary>
    public static string? FindProblem(Options options)
    {
        if (options.IsFresh)
        {
            return Directory.Exists(Path.GetTempPath()) ? null : $"there is no folder {Path.GetTempPath()}";
        }

        if (TryWrite(options) == null)
        {
            return null;
        }

        foreach (var folder in (ReadOnlySpan<string>)[Art, Sounds])
        {
            try
            {
                PatientFile.DeleteFolder(folder);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // Ignore the error, because the test below shows whether the game can write its files now.
            }
        }

        return TryWrite(options);
    }

    /// <summary>Returns the player's folder. With --fresh, each call creates an empty temporary folder.</summary>
    public static string Find(Options options) => options.IsFresh
        ? Directory.CreateTempSubdirectory("kesh-").FullName
        : Directory.CreateDirectory(Path.Combine(Shared, "players", options.Profile ?? UsualProfile)).FullName;

    /// <summary>
    /// Deletes the player's folder if --fresh made it a temporary one. Call it at the end of the game.
    /// </summary>
    public static void Leave(Options options, string folder)
    {
        if (options.IsFresh)
        {
            PatientFile.DeleteFolder(folder);
        }
    }

    /// <summary>Whether the name is simple enough to be used for a folder on every system.</summary>
    public static bool IsProfile(string name) => name.Length is > 0 and <= 40 && char.IsAsciiLetterOrDigit(name[0])
        && name.All(static c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_') && !DeviceName().IsMatch(name);

    /// <summary>
    /// Writes a file to test the player's folder, because an existing folder may be full or locked. Returns the error
    /// message, or null if it worked.
    /// </summary>
    private static string? TryWrite(Options options)
    {
        try
        {
            var folder = Find(options);
            DeleteLeftProbes(folder);

            // Let the system delete the file. Windows refuses to delete a file that a virus scanner has just opened.
            using var probe = new FileStream(
                Path.Combine(folder, $"{Probe}{Environment.ProcessId}"), FileMode.Create, FileAccess.Write, FileShare.Delete, bufferSize: 0,
                FileOptions.DeleteOnClose);
            probe.Write(new byte[LeastRoom]);
            return null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return error.Message;
        }
    }

    private static void DeleteLeftProbes(string folder)
    {
        foreach (var file in Directory.GetFiles(folder, $"{Probe}*"))
        {
            if (DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > AgeOfLeftProbe)
            {
                // If another program has it open, a later start can delete it.
                _ = PatientFile.TryDelete(file);
            }
        }
    }

    /// <summary>Names that Windows reserves for devices.</summary>
    [GeneratedRegex("^(con|prn|aux|nul|(com|lpt)[0-9])$", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex DeviceName();
}
