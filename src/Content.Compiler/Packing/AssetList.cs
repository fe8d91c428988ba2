using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Packing;

/// <summary>The pictures, skeletons and sounds that content names, and which of them nobody has made yet.</summary>
public sealed class AssetList
{
    private readonly SortedDictionary<string, (AssetKind Kind, SourceNode Where)> _paths = new(StringComparer.Ordinal);

    public void Add(AssetKind kind, SourceNode path) => _paths.TryAdd(path.Text, (kind, path));

    /// <summary>
    /// A path names a file of art or sounds, with or without its endings; a fighter's names the folder of its drawings.
    /// </summary>
    public IEnumerable<(string Path, AssetKind Kind, SourceNode Where)> Missing(string folder)
    {
        var known = new HashSet<string>();
        foreach (var root in new[] { "art", "sounds", "screens" }.Select(name => Path.Combine(folder, name)).Where(Directory.Exists))
        {
            foreach (var file in Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories))
            {
                var path = Path.GetRelativePath(root, file).Replace('\\', '/');
                var name = path.LastIndexOf('/') + 1;
                known.Add(path);
                known.Add(path[..name] + path[name..].Split('.')[0]);
                known.Add(path[..int.Max(0, name - 1)]);
            }
        }

        return _paths.Where(entry => !known.Contains(entry.Key)).Select(entry => (entry.Key, entry.Value.Kind, entry.Value.Where));
    }
}
