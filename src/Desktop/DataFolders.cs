namespace Kesh.Desktop;

/// <summary>Where the game keeps its files: in the system's place for them, apart for each player.</summary>
internal static class DataFolders
{
    private const string UsualProfile = "main";

    /// <summary>What all players share, such as pictures drawn once.</summary>
    public static string Shared { get; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Kesh");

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
    public static bool IsProfile(string name) => name.Length is > 0 and <= 40 && name.All(static c => char.IsAsciiLetterOrDigit(c) || c is '-' or '_');
}
