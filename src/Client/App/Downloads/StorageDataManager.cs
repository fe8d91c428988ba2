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
/// Brings the content that the server has now: from the copies that come with the program, from earlier downloads and
/// from the server, whichever is at hand. Damaged copies are fetched anew.
/// </summary>
public sealed partial class StorageDataManager(GameOptions options, PersistentSettings settings, Auth auth, Request request, MainThread main)
{
    public const string BUILD_TIMESTAMP_KEY = "BuildTimeStamp";
    public const string STORAGE_LANGUAGE = "StorageLanguage";

    private readonly string _packaged = options.ContentFolder;
    private Task<LoadedContent?>? _prepared;

    /// <summary>Where downloads are kept.</summary>
    public string ExternalPath { get; } = Path.Combine(options.DataFolder, "Storage");

    /// <summary>The game has been here before.</summary>
    public bool HasContent => settings.HasKey(BUILD_TIMESTAMP_KEY);

    /// <summary>Somebody waits for the content.</summary>
    public bool IsLoading { get; private set; }

    /// <summary>Makes the next load compare every file with the server's.</summary>
    public void ResetBuildTimestamp()
    {
        settings.DeleteKey(BUILD_TIMESTAMP_KEY);
        settings.Save();
    }

    /// <summary>Begins to read what is on this device: most logins then find it to be the server's.</summary>
    public void Prepare(string language)
    {
        if (HasContent && settings.GetString(STORAGE_LANGUAGE) == language)
        {
            _prepared = Task.Run(() => ReadKept(language) is { } kept ? Fill(kept) : null);
        }
    }

    /// <summary>A new store with everything in it. Tells the progress as it goes.</summary>
    /// <param name="manifestUrl">Where the server's list of templates is.</param>
    /// <param name="language">Of the texts.</param>
    /// <param name="buildTimestamp">Of the server's content.</param>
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

        // Until all of it is there, what lies on the device is neither the old content nor the new.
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

    /// <summary>What the last update left, or none if its list is damaged or gone. A template that isn't as listed throws.</summary>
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
                    // Half a template can be read like a whole one: its records would just be missing.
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

    /// <summary>The list of what lies on this device, once all of it does.</summary>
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
        await File.WriteAllBytesAsync(path, bytes);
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

    /// <param name="Storage">All templates.</param>
    /// <param name="Hashes">Of the files that it was read from, by the templates' names.</param>
    private sealed record LoadedContent(Storage Storage, Dictionary<string, string> Hashes);
}
