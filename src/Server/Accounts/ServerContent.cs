using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>Loads the content for the server, from the same files that games download.</summary>
public static class ServerContent
{
    public static Dictionary<string, IReadOnlyList<string>> LoadBotNames(string folder) =>
        ReadInEachLanguage<IReadOnlyList<string>>(folder, static storage => storage.BotSettings?.Nicks ?? []);

    /// <param name="folder">Folder with the templates.</param>
    /// <param name="read">Called with the content in each language. Returns the part that the caller needs.</param>
    public static Dictionary<string, T> ReadInEachLanguage<T>(string folder, Func<Storage, T> read) =>
        Directory.EnumerateFiles(folder, "config_*.amf").Select(static file => Path.GetFileNameWithoutExtension(file)["config_".Length..])
            .ToDictionary(static language => language, language => read(Load(folder, language)));

    /// <summary>
    /// Loads the content. All files are read at once, because they may be packed again at any time, and old and new
    /// templates don't fit together. Templates that the folder's manifest doesn't list are empty.
    /// </summary>
    /// <param name="folder">Folder with the templates.</param>
    /// <param name="language">Language of the texts; * for any, because the rules don't need texts.</param>
    public static Storage Load(string folder, string language = "*")
    {
        var manifest = Directory.EnumerateFiles(folder, $"config_{language}.amf").Order(StringComparer.Ordinal).FirstOrDefault();
        var storage = new Storage();
        storage.UseFolder(folder, manifest == null ? [] : File.ReadAllBytes(manifest));
        storage.ConfigFile!.Files.ForEach(file => file.FileBinary = File.ReadAllBytes(Path.Combine(folder, file.Path)));
        storage.AddTemplate = static (target, file) => target.AddFileBinary(file.Name, file.FileBinary!);
        foreach (var template in Storage.Templates)
        {
            if (storage.ConfigFile.GetTemplate(template.Identifier) == null)
            {
                storage.AddFileBinary(template.Identifier, Amf.NewArray());
            }
        }

        storage.PrepareSpecialContent();
        return storage;
    }
}
