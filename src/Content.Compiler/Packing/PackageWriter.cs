using System.Security.Cryptography;
using Kesh.Content.Store;
using Kesh.Core.Amf3;

namespace Kesh.Content.Compiler.Packing;

/// <summary>
/// Writes the folder that the game loads and the server serves: a manifest for each language (config_en.amf) and the
/// templates at the paths it names. A template without words is there once for all languages.
/// </summary>
public static class PackageWriter
{
    private const string Shared = "all";

    public static void Write(string folder, IReadOnlyDictionary<string, Dictionary<string, byte[]>> packed)
    {
        var written = new HashSet<string>();
        foreach (var (language, templates) in packed)
        {
            var entries = Amf.NewArray();
            foreach (var (identifier, bytes) in templates)
            {
                var isShared = packed.Values.All(other => other[identifier].AsSpan().SequenceEqual(bytes));
                var path = $"{(isShared ? Shared : language)}/{identifier}.amf";
                WriteIfChanged(Path.Combine(folder, path), bytes);
                written.Add(path);
                entries[path] = Amf.NewArray();
                entries[path][ConfigFile.MD5_KEY] = Convert.ToHexStringLower(MD5.HashData(bytes));
            }

            var manifest = Amf.NewArray();
            manifest[ConfigFile.TEMPLATES_KEY] = entries;
            WriteIfChanged(Path.Combine(folder, $"config_{language}.amf"), manifest.Encode());
            written.Add($"config_{language}.amf");
        }

        RemoveOthers(folder, written);
    }

    private static void WriteIfChanged(string path, byte[] bytes)
    {
        if (!File.Exists(path) || !File.ReadAllBytes(path).AsSpan().SequenceEqual(bytes))
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(path, bytes);
        }
    }

    /// <summary>A template that got its first translation leaves the shared folder.</summary>
    private static void RemoveOthers(string folder, HashSet<string> written)
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*.amf", SearchOption.AllDirectories))
        {
            if (!written.Contains(Path.GetRelativePath(folder, file).Replace('\\', '/')))
            {
                File.Delete(file);
            }
        }
    }
}
