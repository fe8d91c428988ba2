using Kesh.Core.Amf3;
using Kesh.Core.Text;

namespace Kesh.Content.Store;

/// <summary>The manifests and templates that are delivered with the game.</summary>
public static class PackedContent
{
    /// <summary>
    /// Checks the files against their manifests. Returns a message about the first missing or damaged one, or null.
    /// </summary>
    public static string? FindDamage(string folder)
    {
        try
        {
            return FindWrongFile(folder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // For example, the player has no access to the folder. The error names the file.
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
            // Damaged bytes may still look like a complete, but shorter manifest. So the length must match, too.
            var bytes = File.ReadAllBytes(path);
            return new Amf().Decode(bytes, bytes.Length) == bytes.Length ? new ConfigFile(bytes, FilePlace.Internal).Files : [];
        }
        catch (Exception)
        {
            // Whatever the reason is, the manifest can't be used.
            return [];
        }
    }
}
