namespace Kesh.Runtime;

/// <summary>Moves damaged files and other obstacles out of the way, so that the game can write its own files.</summary>
public static class DamagedFile
{
    /// <summary>Renames a damaged file, so that it isn't lost when a new one takes its place.</summary>
    /// <param name="path">Path of the damaged file, or of a file or folder that is in the way of a new one.</param>
    /// <param name="damage">What is wrong with it, for the log.</param>
    public static void PutAside(string path, string damage)
    {
        var aside = $"{path}.damaged-{DateTimeOffset.UtcNow.ToUnixTimeSeconds()}";
        try
        {
            if (Directory.Exists(path))
            {
                PatientFile.MoveFolder(path, aside);
            }
            else
            {
                PatientFile.Move(path, aside);
            }

            Log.Warning($"#app# {path} can't be used ({damage}) and lies in {aside} now");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"#app# {path} can't be used ({damage}) and can't be put aside: {error.Message}");
        }
    }

    /// <summary>Creates the folder for a file that is about to be written. Whatever is in the way is renamed.</summary>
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
