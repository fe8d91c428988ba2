using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Content.Store;

/// <content>
/// Decides which copy of a template to use: the packaged one, the one from an earlier download, or a new one.
/// </content>
public sealed partial class ConfigFile
{
    /// <summary>Returns the remote templates that this manifest lacks or has in another version.</summary>
    public List<FileInfo> Diff(ConfigFile remote) =>
        remote.Files.FindAll(file => GetTemplate(file.Name) is not { } known || known.Hash != file.Hash);

    /// <summary>
    /// Decides for each template of the packaged manifest whether to use the packaged copy or the one from an earlier
    /// download. Adds the templates that were only downloaded.
    /// </summary>
    /// <remarks>
    /// The packaged copy is used if no other one was downloaded or if it is the same as the server's.
    /// </remarks>
    public void Mark(ConfigFile external, ConfigFile? remote)
    {
        foreach (var file in Files)
        {
            var kept = external.GetTemplate(file.Name);
            var isGood = kept is null || kept.Hash == file.Hash || remote?.GetTemplate(file.Name)?.Hash == file.Hash;
            file.Place = isGood ? FilePlace.Internal : FilePlace.External;
            if (!isGood)
            {
                file.Hash = kept!.Hash;
            }
        }

        foreach (var file in external.Files)
        {
            if (GetTemplate(file.Name) is null)
            {
                file.Place = FilePlace.External;
                Files.Add(file);
            }
        }
    }

    /// <summary>Adds templates that were just downloaded, or replaces their older versions.</summary>
    public void Add(IEnumerable<FileInfo> diff)
    {
        foreach (var file in diff)
        {
            if (GetTemplate(file.Name) is { } known)
            {
                known.FileBinary = file.FileBinary;
                known.Hash = file.Hash;
            }
            else
            {
                Files.Add(file);
            }
        }
    }

    /// <summary>
    /// Deletes the downloaded files that differ from the server's and removes them from this manifest, so that they
    /// aren't used any more. Returns whether any file was deleted.
    /// </summary>
    /// <remarks>
    /// If one of the server's files is missing in the folder, its entry is removed, too. Files that match are read into
    /// memory.
    /// </remarks>
    public bool RemoveOldFiles(ConfigFile remote, string externalPath)
    {
        var isDeleted = false;
        foreach (var file in remote.Files)
        {
            if (GetTemplate(file.Name) is not { } kept)
            {
                continue;
            }

            if (kept.GetFullPath(externalPath) is not { } path || !File.Exists(path))
            {
                Files.Remove(kept);
                continue;
            }

            var bytes = File.ReadAllBytes(path);
            var hash = Md5Utils.GetMd5(bytes);
            if (hash == file.Hash)
            {
                kept.FileBinary = bytes;
                kept.Place = FilePlace.External;
                continue;
            }

            PatientFile.Delete(path);
            Files.Remove(kept);
            isDeleted = true;
            Log.Info($"Delete template {file.Name} {file.Hash} != {hash}");
        }

        return isDeleted;
    }
}
