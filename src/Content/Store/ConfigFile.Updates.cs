using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Content.Store;

/// <content>
/// Which copy of a template is the right one: the packaged one, the one kept from an earlier download, or a new one.
/// </content>
public sealed partial class ConfigFile
{
    /// <summary>The remote templates that this manifest lacks or has in another version.</summary>
    public List<FileInfo> Diff(ConfigFile remote) =>
        remote.Files.FindAll(file => GetTemplate(file.Name) is not { } known || known.Hash != file.Hash);

    /// <summary>
    /// For the packaged manifest: says of each template whether the packaged copy is still good, that is, the same as
    /// the kept one or the server's. What only the kept manifest has joins the list.
    /// </summary>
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

    /// <summary>Takes over templates that were just downloaded.</summary>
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
    /// For the manifest of kept files: deletes those that aren't what the server has now, and forgets them, so that they
    /// are downloaded again; those that are gone too. The bytes of the others stay at hand. Tells whether anything was
    /// deleted.
    /// </summary>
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

            File.Delete(path);
            Files.Remove(kept);
            isDeleted = true;
            Log.Info($"Delete template {file.Name} {file.Hash} != {hash}");
        }

        return isDeleted;
    }
}
