using Kesh.Content.Store;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Content.Compiler.Packing;

/// <summary>
/// Writes the folder that the game loads and that the server delivers. It has a manifest for each language, such as
/// config_en.amf, and the templates. A template without translated texts is written once for all languages.
/// </summary>
public static class PackageWriter
{
    private const string Shared = "all";

    /// <summary>Folder with the texts that the game needs before it has reached a server.</summary>
    private const string BuiltIn = "Storage/shr/a";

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
                entries[path][ConfigFile.MD5_KEY] = Md5Utils.GetMd5(bytes);
            }

            var manifest = Amf.NewArray();
            manifest[ConfigFile.TEMPLATES_KEY] = entries;
            WriteIfChanged(Path.Combine(folder, $"config_{language}.amf"), manifest.Encode());
            written.Add($"config_{language}.amf");
            WriteBuiltIn("phrases", language, ByCode(templates["phrases"]));
            WriteBuiltIn("loaderPhrasesSettings", language, templates["loaderPhrasesSettings"]);
        }

        var languages = Amf.NewArray();
        foreach (var language in packed.Keys)
        {
            languages[language] = Amf.NewArray();
        }

        WriteBuiltIn("languages", "en", languages.Encode());
        RemoveOthers(folder, written);

        void WriteBuiltIn(string template, string language, byte[] bytes)
        {
            var path = $"{BuiltIn}/{language}/{template}.amf";
            WriteIfChanged(Path.Combine(folder, path), bytes);
            written.Add(path);
        }
    }

    /// <summary>
    /// Returns a copy of the template in which each record is stored under its code instead of its name.
    /// </summary>
    private static byte[] ByCode(byte[] template)
    {
        var records = Amf.NewArray();
        foreach (var (_, record) in Amf.Decode(template))
        {
            records[record.GetString("code")] = record;
        }

        return records.Encode();
    }

    private static void WriteIfChanged(string path, byte[] bytes)
    {
        if (!File.Exists(path) || !File.ReadAllBytes(path).AsSpan().SequenceEqual(bytes))
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(path, bytes);
        }
    }

    /// <summary>
    /// Deletes packed files that aren't part of this build. For example, a template that was shared by all languages
    /// may now differ between them, so the shared file is no longer needed.
    /// </summary>
    private static void RemoveOthers(string folder, HashSet<string> written)
    {
        foreach (var file in Directory.EnumerateFiles(folder, "*.amf", SearchOption.AllDirectories))
        {
            if (!written.Contains(Path.GetRelativePath(folder, file).Replace('\\', '/')))
            {
                PatientFile.Delete(file);
            }
        }
    }
}
