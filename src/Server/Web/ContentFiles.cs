using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Web;

/// <summary>Sends the files of one folder, and nothing outside it.</summary>
public sealed class ContentFiles(string folder)
{
    /// <summary>
    /// Returns the time of the newest manifest in Unix seconds. When it changes, games request the manifest again. Read
    /// it at each login, because the content may be packed again while the server runs.
    /// </summary>
    public int ReadBuildStamp() => (int)Directory.EnumerateFiles(folder, "config_*.amf")
        .Select(file => new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds())
        .DefaultIfEmpty(1)
        .Max();

    public static string ManifestOf(string language) => $"config_{language}.amf";

    public bool HasLanguage(string language) =>
        language.All(char.IsAsciiLetter) && File.Exists(Path.Combine(folder, ManifestOf(language)));

    /// <summary>
    /// Returns a phrase, or <paramref name="otherwise"/> if it is missing. Use it rarely, because it reads all phrases
    /// of the language.
    /// </summary>
    public string GetPhrase(string language, string code, string otherwise) => ServerContent.Load(folder, language).GetPhrase(code, otherwise);

    public Dictionary<string, string> GetPhraseInEachLanguage(string code, string otherwise) =>
        ServerContent.ReadInEachLanguage(folder, storage => storage.GetPhrase(code, otherwise));

    public async Task<WebAnswer> Get(string path) => FolderPath.Find(folder, path) is { } file && File.Exists(file)
        ? WebAnswer.Bytes(await File.ReadAllBytesAsync(file))
        : WebAnswer.NotFound;
}
