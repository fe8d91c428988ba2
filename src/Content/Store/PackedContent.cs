using Kesh.Core.Amf3;
using Kesh.Core.Text;

namespace Kesh.Content.Store;

/// <summary>The folder of manifests and templates that comes with the game.</summary>
public static class PackedContent
{
    /// <summary>Says what is missing there or isn't as it was packed. Null if all of it can be used.</summary>
    public static string? FindDamage(string folder)
    {
        try
        {
            return FindWrongFile(folder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A bad disk, or a folder that the player may not read. The error names the file.
            return $"{folder} can't be read: {error.Message}";
        }
    }

    private static string? FindWrongFile(string folder)
    {
        var manifests = Directory.Exists(folder) ? Directory.GetFiles(folder, "config_*.amf") : [];
        if (!manifests.Any(static path => Path.GetFileName(path) == "config_en.amf"))
        {
            return $"{Path.Combine(folder, "config_en.amf")} is missing";
        }

        var hashes = new Dictionary<string, string>();
        foreach (var manifest in manifests)
        {
            var files = ReadManifest(manifest);
            if (files.Count == 0)
            {
                return $"{manifest} is damaged";
            }

            foreach (var file in files)
            {
                if (!hashes.TryGetValue(file.Path, out var hash))
                {
                    var path = file.GetFullPath(folder);
                    hashes[file.Path] = hash = File.Exists(path) ? Md5Utils.GetMd5(File.ReadAllBytes(path)) : "";
                }

                if (hash != file.Hash)
                {
                    return $"{Path.Combine(folder, file.Path)} is {(hash.Length == 0 ? "missing" : $"not what {manifest} lists")}";
                }
            }
        }

        return null;
    }

    private static List<FileInfo> ReadManifest(string path)
    {
        try
        {
            // Half a manifest can be read like a whole one.
            var bytes = File.ReadAllBytes(path);
            return new Amf().Decode(bytes, bytes.Length) == bytes.Length ? new ConfigFile(bytes, FilePlace.Internal).Files : [];
        }
        catch (Exception)
        {
            // Damaged bytes can be wrong in any way.
            return [];
        }
    }
}
