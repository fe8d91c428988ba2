using Kesh.Content.Store;

namespace Kesh.Client.App.Downloads;

/// <content>Updates of the content while the game is running.</content>
public sealed partial class StorageDataManager
{
    private (LoadedContent Content, string ManifestUrl, string Language)? _inUse;

    /// <summary>
    /// Downloads the templates that have changed on the server and reads them into the content in use. Existing records
    /// get the new values.
    /// </summary>
    /// <param name="name">The template to update; empty for all.</param>
    /// <param name="stop">If it is cancelled, the content in use stays as it is.</param>
    /// <returns>Names of the templates that were updated.</returns>
    public async Task<IReadOnlyList<string>> UpdateStoragePart(string name, CancellationToken stop)
    {
        if (IsLoading || _inUse is not var (content, manifestUrl, language))
        {
            return [];
        }

        IsLoading = true;
        try
        {
            var changes = await WhenStorageUpdated(content, manifestUrl, language, name);
            stop.ThrowIfCancellationRequested();
            foreach (var file in changes)
            {
                content.Storage.AddFileBinary(file.Name, file.FileBinary!);
                content.Hashes[file.Name] = file.Hash;
            }

            return changes.ConvertAll(static file => file.Name);
        }
        finally
        {
            IsLoading = false;
        }
    }

    /// <summary>
    /// Downloads the server's templates that differ from those in use. A comparison with the files on this device would
    /// find no changes if the game runs the server itself, because that server sends the same files.
    /// </summary>
    private async Task<List<Content.Store.FileInfo>> WhenStorageUpdated(LoadedContent content, string manifestUrl, string language, string name)
    {
        // Drop the stored version, so that the next load compares all files with the server's. The version of the new
        // files is unknown here.
        ResetBuildTimestamp();
        await settings.Saved;
        return await Task.Run(async () =>
        {
            var remote = new ConfigFile(await request.DownloadFile(manifestUrl), FilePlace.Remote);
            var changes = remote.Files.FindAll(
                file => (name.Length == 0 || file.Name == name) && content.Hashes.GetValueOrDefault(file.Name) != file.Hash);
            foreach (var file in changes)
            {
                await Download(file);
            }

            if (name.Length == 0 && remote.Files.Count > 0)
            {
                Keep(remote, language);
            }

            return changes;
        });
    }
}
