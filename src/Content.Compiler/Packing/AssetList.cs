using System.Text.Json;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Packing;

/// <summary>The pictures, skeletons and sounds that content names.</summary>
public sealed class AssetList
{
    private readonly Dictionary<string, (AssetKind Kind, SourceNode Where)> _paths = [];

    public void Add(AssetKind kind, SourceNode path) => _paths.TryAdd(path.Text, (kind, path));

    /// <summary>
    /// Notes what nobody has made. A path names a file of art or sounds, with or without its endings; a fighter's names the
    /// folder of its drawings.
    /// </summary>
    public void Check(string folder, Problems problems)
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

        foreach (var (path, (kind, where)) in _paths.Where(entry => !known.Contains(entry.Key)))
        {
            problems.Add(where, $"There is no {kind.ToString().ToLowerInvariant()} \"{path}\"{Problems.Suggest(path, known)}");
        }

        CheckFighters(folder, problems);
    }

    /// <summary>A fight must know how long its fighters' animations last.</summary>
    private void CheckFighters(string folder, Problems problems)
    {
        var animations = Path.Combine(folder, "facts", "animations.json");
        if (problems.All.Count > 0 || !File.Exists(animations))
        {
            return;
        }

        using var lengths = JsonDocument.Parse(File.ReadAllText(animations));
        foreach (var (path, (_, where)) in _paths)
        {
            var isFighter = path.StartsWith("units/", StringComparison.Ordinal) && Directory.Exists(Path.Combine(folder, "art", path));
            if (isFighter && !lengths.RootElement.TryGetProperty(path, out _))
            {
                problems.Add(where, $"Nobody has measured \"{path}\": dotnet run --project src/Art.Tool -- lengths assets/art assets/facts/animations.json");
            }
        }
    }
}
