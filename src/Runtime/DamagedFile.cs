namespace Kesh.Runtime;

/// <summary>What lies where the game keeps something of its own, and can't be used.</summary>
public static class DamagedFile
{
    /// <summary>It stays beside the new one, for whoever can still read it.</summary>
    /// <param name="path">A file, or a folder in a file's place.</param>
    /// <param name="damage">For the log.</param>
    public static void PutAside(string path, string damage)
    {
        var aside = $"{path}.damaged-{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}";
        try
        {
            if (Directory.Exists(path))
            {
                Directory.Move(path, aside);
            }
            else
            {
                File.Move(path, aside, overwrite: true);
            }

            Log.Warning($"#app# {path} can't be used ({damage}) and lies in {aside} now");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# {path} can't be used ({damage}) and can't be put aside: {error.Message}");
        }
    }

    /// <summary>Whatever stands in the way of a file: a folder of its name, or a file in place of its folder.</summary>
    /// <param name="path">Where the file will be written.</param>
    public static void MakeRoom(string path)
    {
        if (Directory.Exists(path))
        {
            PutAside(path, "it is a folder");
        }

        for (var folder = Path.GetDirectoryName(path); folder != null && !Directory.Exists(folder); folder = Path.GetDirectoryName(folder))
        {
            if (File.Exists(folder))
            {
                PutAside(folder, "it is no folder");
            }
        }

        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
    }
}
