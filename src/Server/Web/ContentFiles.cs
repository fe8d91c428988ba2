using System.Collections.Concurrent;
using System.Globalization;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Web;

/// <summary>Sends the files of one folder, and nothing outside it.</summary>
public sealed class ContentFiles(string folder)
{
    /// <summary>The build stamps that were read since the server started.</summary>
    private readonly ConcurrentDictionary<int, bool> _stamps = [];

    /// <summary>
    /// Returns the time of the newest manifest in Unix seconds. When it changes, games request the manifest again. Read
    /// it at each login, because the content may be packed again while the server runs.
    /// </summary>
    public int ReadBuildStamp()
    {
        var stamp = (int)Directory.EnumerateFiles(folder, "config_*.amf")
            .Select(file => new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds())
            .DefaultIfEmpty(1)
            .Max();
        _stamps[stamp] = true;
        return stamp;
    }

    /// <summary>
    /// Whether a game with this build stamp loaded its content before the server started, and the server uses newer
    /// content. False if the stamp is empty.
    /// </summary>
    /// <remarks>
    /// If the content was packed while the server runs, both the old and the new stamp count as current. The server
    /// still uses the old content, but a game that has loaded the new one would only get the new one again.
    /// </remarks>
    public bool IsOutdated(string stamp) =>
        stamp.Length > 0 && !(int.TryParse(stamp, CultureInfo.InvariantCulture, out var known) && _stamps.ContainsKey(known));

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
