using System.Collections.Concurrent;
using Kesh.Core.Text;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Web;

/// <summary>Sends the files of one folder, and nothing outside it.</summary>
public sealed class ContentFiles(string folder)
{
    /// <summary>The versions that were read since the server started.</summary>
    private readonly ConcurrentDictionary<string, bool> _versions = [];

    private IEnumerable<string> Manifests => Directory.EnumerateFiles(folder, ManifestOf("*"));

    /// <summary>
    /// Returns the time of the newest manifest in Unix seconds. When it changes, games request the manifest again. Read
    /// it at each login, because the content may be packed again while the server runs.
    /// </summary>
    public int ReadBuildStamp() => (int)Manifests
        .Select(static file => new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds())
        .DefaultIfEmpty(1)
        .Max();

    /// <summary>
    /// Returns a checksum of all manifests, which contain the checksums of all templates. Unlike the build stamp, it
    /// stays the same if the same content is packed or copied again. Read it at each login, too.
    /// </summary>
    public string ReadVersion()
    {
        var version = Md5Utils.GetMd5([.. Manifests.Order(StringComparer.Ordinal).SelectMany(File.ReadAllBytes)]);
        _versions[version] = true;
        return version;
    }

    /// <summary>
    /// Whether a game with this version loaded its content before the server started, and the server uses other
    /// content. False if the version is empty.
    /// </summary>
    /// <remarks>
    /// If the content was packed while the server runs, both the old and the new version count as current. The server
    /// still uses the old content, but a game that has loaded the new one would only get the new one again.
    /// </remarks>
    public bool IsOutdated(string version) => version.Length > 0 && !_versions.ContainsKey(version);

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
