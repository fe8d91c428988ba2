using Kesh.Content.Store;

namespace Kesh.Client.App.Downloads;

/// <content>New content for a game that goes on.</content>
public sealed partial class StorageDataManager
{
    private (LoadedContent Content, string ManifestUrl, string Language)? _inUse;

    /// <summary>
    /// Reads into the content that the game plays with what the server has anew: whoever holds a record sees its new values.
    /// </summary>
    /// <param name="name">Only this template; all if it is empty.</param>
    /// <param name="stop">Leaves the content as it is.</param>
    /// <returns>The templates that have changed.</returns>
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
    /// Compares with what the game has read, not with what lies here: a server inside the game hands out the very files that came with it.
    /// </summary>
    private async Task<List<Content.Store.FileInfo>> WhenStorageUpdated(LoadedContent content, string manifestUrl, string language, string name)
    {
        // Nobody has said which build this is: the next start compares all with the server's, and takes no new file for a damaged one.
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
