namespace Kesh.Runtime;

/// <summary>
/// Makes sure that a path stays inside a given folder. Paths can come from files, a server or another player, so they
/// can't be trusted.
/// </summary>
public static class FolderPath
{
    /// <summary>Returns the full path of a file in the folder, or null if the path isn't inside the folder.</summary>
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
