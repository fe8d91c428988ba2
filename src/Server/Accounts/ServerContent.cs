using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>The configuration that the server's rules go by, from the very files that it hands to the games.</summary>
public static class ServerContent
{
    /// <summary>The names of bots in each language.</summary>
    public static Dictionary<string, IReadOnlyList<string>> LoadBotNames(string folder) =>
        ReadInEachLanguage<IReadOnlyList<string>>(folder, static storage => storage.BotSettings?.Nicks ?? []);

    /// <param name="folder">Holds the templates.</param>
    /// <param name="read">Picks what is wanted. Little else is read.</param>
    public static Dictionary<string, T> ReadInEachLanguage<T>(string folder, Func<Storage, T> read) =>
        Directory.EnumerateFiles(folder, "config_*.amf").Select(static file => Path.GetFileNameWithoutExtension(file)["config_".Length..])
            .ToDictionary(static language => language, language => read(Load(folder, language)));

    /// <summary>Templates are read when first asked for, and those that the folder lacks are empty.</summary>
    /// <param name="folder">Holds them.</param>
    /// <param name="language">Texts don't matter to the rules: for them any will do.</param>
    public static Storage Load(string folder, string language = "*")
    {
        var manifest = Directory.EnumerateFiles(folder, $"config_{language}.amf").Order(StringComparer.Ordinal).FirstOrDefault();
        var storage = new Storage();
        storage.UseFolder(folder, manifest == null ? [] : File.ReadAllBytes(manifest));
        foreach (var template in Storage.Templates)
        {
            if (storage.ConfigFile!.GetTemplate(template.Identifier) == null)
            {
                storage.AddFileBinary(template.Identifier, Amf.NewArray());
            }
        }

        storage.PrepareSpecialContent();
        return storage;
    }
}
