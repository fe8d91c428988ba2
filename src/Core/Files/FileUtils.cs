namespace Kesh.Core.Files;

/// <summary>Whole streams and files. Callable from any thread; errors reach the caller.</summary>
public static class FileUtils
{
    public static byte[] ReadFully(Stream stream)
    {
        using var all = new MemoryStream();
        stream.CopyTo(all);
        return all.ToArray();
    }

    /// <summary>Makes the folder if need be.</summary>
    public static void WriteAllBytes(string path, byte[] data)
    {
        if (Path.GetDirectoryName(path) is { Length: > 0 } folder)
        {
            Directory.CreateDirectory(folder);
        }

        File.WriteAllBytes(path, data);
    }

    public static void WriteAllBytes(string path, Action<BinaryWriter> action)
    {
        using var writer = new BinaryWriter(File.Create(path));
        action(writer);
    }
}
