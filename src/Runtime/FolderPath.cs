namespace Kesh.Runtime;

/// <summary>Paths may come from files, a server or another player: they never lead out of their folder.</summary>
public static class FolderPath
{
    /// <summary>The full path of a file below the folder, or none when the path leads out of it.</summary>
    public static string? Find(string folder, string path)
    {
        if (path.Contains('\0'))
        {
            return null;
        }

        var root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        var full = Path.GetFullPath(Path.Combine(root, path));
        return full.StartsWith(root + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? full : null;
    }
}
