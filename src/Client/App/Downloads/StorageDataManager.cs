using System.Diagnostics;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Content;
using Kesh.Content.Store;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Net.Http;
using Kesh.Runtime;

namespace Kesh.Client.App.Downloads;

/// <summary>
/// Loads the server's current content. Templates that were shipped with the program or belong to an earlier load are
/// reused if they haven't changed; only the others are downloaded.
/// </summary>
public sealed partial class StorageDataManager(GameOptions options, PersistentSettings settings, Auth auth, Request request, MainThread main)
{
    public const string BUILD_TIMESTAMP_KEY = "BuildTimeStamp";
    public const string STORAGE_LANGUAGE = "StorageLanguage";

    private readonly string _packaged = options.ContentFolder;
    private Task<LoadedContent?>? _prepared;

    /// <summary>Folder for downloaded content.</summary>
    public string ExternalPath { get; } = Path.Combine(options.DataFolder, "Storage");

    /// <summary>Whether the content on this device is known to be complete. It may be out of date.</summary>
    public bool HasContent => settings.HasKey(BUILD_TIMESTAMP_KEY);

    /// <summary>Whether content is being loaded or updated.</summary>
    public bool IsLoading { get; private set; }

    /// <summary>
    /// Drops the version of the stored content, so that the next load compares every file with the server's.
    /// </summary>
    public void ResetBuildTimestamp()
    {
        settings.DeleteKey(BUILD_TIMESTAMP_KEY);
        settings.Save();
    }

    /// <summary>
    /// Starts to read the content from this device, so that <see cref="Load"/> takes less time if this content is still
    /// up to date.
    /// </summary>
    public void Prepare(string language)
    {
        if (HasContent && settings.GetString(STORAGE_LANGUAGE) == language)
        {
            _prepared = Task.Run(() => ReadKept(language) is { } kept ? Fill(kept) : null);
        }
    }

    /// <summary>Loads all content into a new store.</summary>
    /// <param name="manifestUrl">Address of the server's list of templates.</param>
    /// <param name="language">Language of the texts.</param>
    /// <param name="buildTimestamp">Version of the server's content.</param>
    public async Task<Storage> Load(string manifestUrl, string language, int buildTimestamp)
    {
        if (language.Length == 0 || !language.All(char.IsAsciiLetter))
        {
            throw new FormatException($"\"{language}\" is no language");
        }

        IsLoading = true;
        try
        {
            var content = await LoadNewest(manifestUrl, language, buildTimestamp);
            _inUse = (content, manifestUrl, language);
            return content.Storage;
        }
        finally
        {
            IsLoading = false;
        }
    }

    private async Task<LoadedContent> LoadNewest(string manifestUrl, string language, int buildTimestamp)
    {
        if (settings.GetInt(BUILD_TIMESTAMP_KEY) == buildTimestamp && settings.GetString(STORAGE_LANGUAGE) == language &&
            await TakePrepared(language) is { } kept)
        {
            return kept;
        }

        // Drop the version first, because an interrupted download leaves a mixture of old and new files.
        ResetBuildTimestamp();
        await settings.Saved;
        _prepared = null;
        var content = await Task.Run(async () => Fill(await Update(manifestUrl, language)));
        settings.SetInt(BUILD_TIMESTAMP_KEY, buildTimestamp);
        settings.SetString(STORAGE_LANGUAGE, language);
        settings.Save();
        return content;
    }

    private async Task<LoadedContent?> TakePrepared(string language)
    {
        if (_prepared == null)
        {
            Prepare(language);
        }

        var prepared = _prepared!;
        _prepared = null;
        try
        {
            return await prepared;
        }
        catch (Exception error)
        {
            Log.Warning($"#storage# The content on this device is damaged and will be compared with the server's: {error.Message}");
            return null;
        }
    }

    private static string GetConfigName(string language) => $"config_{language}.amf";

    /// <summary>
    /// Reads the content that the last update stored. Returns null if its manifest is missing or damaged. Throws if a
    /// downloaded template is missing or doesn't match the manifest.
    /// </summary>
    private ConfigFile? ReadKept(string language)
    {
        var local = ReadPackagedConfig(language);
        if (ReadExternalConfig(language) is not { } external)
        {
            return null;
        }

        local.Mark(external, null);
        foreach (var file in local.Files)
        {
            if (!file.IsInternal)
            {
                file.FileBinary = File.ReadAllBytes(GetPath(file));
                if (Md5Utils.GetMd5(file.FileBinary) != file.Hash)
                {
                    // Stop here, because the reader accepts some damage: an incomplete template just lacks some
                    // records.
                    throw new InvalidDataException($"{file.Path} isn't what was downloaded");
                }
            }
        }

        return local;
    }

    private async Task<ConfigFile> Update(string manifestUrl, string language)
    {
        Log.Info($"Create remote config {manifestUrl}");
        var remote = new ConfigFile(await request.DownloadFile(manifestUrl), FilePlace.Remote);
        var local = ReadPackagedConfig(language);
        if (ReadExternalConfig(language) is { } external)
        {
            external.RemoveOldFiles(remote, ExternalPath);
            local.Mark(external, remote);
        }

        if (remote.Files.Count == 0)
        {
            return local;
        }

        var changes = local.Diff(remote);
        foreach (var file in changes)
        {
            await Download(file);
        }

        Keep(remote, language);
        local.Add(changes);
        return local;
    }

    /// <summary>Stores the server's manifest. Call this only when all files that have changed are downloaded.</summary>
    private void Keep(ConfigFile remote, string language)
    {
        var config = Path.Combine(ExternalPath, GetConfigName(language));
        DamagedFile.MakeRoom(config);
        remote.Save(config);
    }

    private async Task Download(Content.Store.FileInfo file)
    {
        var path = file.GetFullPath(ExternalPath)
            ?? throw new FormatException($"The server's template {file.Path} would lie outside the content's folder");
        var bytes = await request.DownloadFile(auth.ContentUrl + file.Url);
        if (Md5Utils.GetMd5(bytes) != file.Hash)
        {
            Log.Error($"Wrong hash {file.Name}");
        }

        DamagedFile.MakeRoom(path);
        await Task.Run(() => PatientFile.Write(path, bytes));
        file.FileBinary = bytes;
    }

    private ConfigFile ReadPackagedConfig(string language)
    {
        var path = Path.Combine(_packaged, GetConfigName(language));
        return new ConfigFile(File.Exists(path) ? File.ReadAllBytes(path) : [], FilePlace.Internal);
    }

    private ConfigFile? ReadExternalConfig(string language)
    {
        var path = Path.Combine(ExternalPath, GetConfigName(language));
        try
        {
            return File.Exists(path) && new ConfigFile(File.ReadAllBytes(path), FilePlace.External) is { Files.Count: > 0 } config
                ? config
                : null;
        }
        catch (Exception error)
        {
            Log.Warning($"#storage# {path} is damaged and will be fetched anew: {error.Message}");
            return null;
        }
    }

    private LoadedContent Fill(ConfigFile local)
    {
        var clock = Stopwatch.StartNew();
        var storage = new Storage();
        for (var i = 0; i < local.Files.Count; i++)
        {
            var file = local.Files[i];
            storage.AddFileBinary(file.Name, file.FileBinary ?? File.ReadAllBytes(GetPath(file)));
            var part = (i + 1f) / local.Files.Count;
            main.Post(() => Streams.Raise(SyncEvent.StorageElementLoaded, part));
        }

        Log.Info($"#storage# {local.Files.Count} templates read in {clock.ElapsedMilliseconds} ms");
        return new LoadedContent(storage, local.Files.ToDictionary(static file => file.Name, static file => file.Hash));
    }

    private string GetPath(Content.Store.FileInfo file) =>
        file.GetFullPath(file.IsInternal ? _packaged : ExternalPath) ?? throw new FormatException($"{file.Path} lies outside the content's folder");

    /// <param name="Hashes">Hashes of the files by name of the template.</param>
    private sealed record LoadedContent(Storage Storage, Dictionary<string, string> Hashes);
}
