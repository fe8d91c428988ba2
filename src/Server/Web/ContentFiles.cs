using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Web;

/// <summary>Hands out the files of one folder and nothing beyond it.</summary>
public sealed class ContentFiles(string folder)
{
    /// <summary>Grows with each new set of files, which tells games to ask for the manifest again.</summary>
    public int BuildStamp { get; } = (int)Directory.EnumerateFiles(folder, "config_*.amf")
        .Select(file => new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds())
        .DefaultIfEmpty(1)
        .Max();

    public static string ManifestOf(string language) => $"config_{language}.amf";

    public bool HasLanguage(string language) =>
        language.All(char.IsAsciiLetter) && File.Exists(Path.Combine(folder, ManifestOf(language)));

    /// <summary>Reads all phrases of the language: for what is seldom asked.</summary>
    public string GetPhrase(string language, string code, string otherwise) => ServerContent.Load(folder, language).GetPhrase(code, otherwise);

    public Dictionary<string, string> GetPhraseInEachLanguage(string code, string otherwise) =>
        ServerContent.ReadInEachLanguage(folder, storage => storage.GetPhrase(code, otherwise));

    public async Task<WebAnswer> Get(string path) => FolderPath.Find(folder, path) is { } file && File.Exists(file)
        ? WebAnswer.Bytes(await File.ReadAllBytesAsync(file))
        : WebAnswer.NotFound;
}
