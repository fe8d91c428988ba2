namespace Kesh.Core.Files;

/// <summary>Reads whole streams and writes whole files. Can be called from any thread; errors are thrown.</summary>
public static class FileUtils
{
    public static byte[] ReadFully(Stream stream)
    {
        using var all = new MemoryStream();
        stream.CopyTo(all);
        return all.ToArray();
    }

    /// <summary>Writes a file, and creates its folder if necessary.</summary>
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
