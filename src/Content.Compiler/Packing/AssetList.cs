using System.Text.Json;
using Kesh.Content.Battle;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Packing;

/// <summary>The pictures, skeletons, sounds and other assets that the templates and facts refer to.</summary>
public sealed class AssetList
{
    private readonly Dictionary<(AssetKind Kind, string Path), SourceNode> _paths = [];
    private readonly HashSet<string> _names = [];

    /// <summary>Kind and path of each asset that games need, such as "picture icons/horn".</summary>
    public IEnumerable<string> Names => _names;

    /// <param name="isShown">Whether players ever see this use of the asset.</param>
    public void Add(AssetKind kind, SourceNode path, bool isShown = true)
    {
        _paths.TryAdd((kind, path.Text), path);
        if (isShown)
        {
            _names.Add($"{Name(kind)} {path.Text}");
        }
    }

    /// <summary>Reports assets that don't exist or are of another kind than expected.</summary>
    public void Check(string folder, Problems problems)
    {
        foreach (var ((kind, path), where) in _paths.Where(entry => entry.Key.Kind != AssetKind.Animation && !Exists(folder, entry.Key.Kind, entry.Key.Path)))
        {
            var others = Enum.GetValues<AssetKind>().Where(other => other != AssetKind.None && Exists(folder, other, path)).ToList();
            var instead = others.Count > 0 ? $": it is a {Name(others[0])}" : Problems.Suggest(path, All(folder, kind));
            problems.Add(where, $"There is no {Name(kind)} \"{path}\"{instead}");
        }

        CheckFighters(folder, problems);
    }

    private static string Name(AssetKind kind) => kind.ToString().ToLowerInvariant();

    /// <summary>
    /// Whether there is an asset of this kind. Paths are relative to the folder of the kind and have no file extension.
    /// </summary>
    private static bool Exists(string folder, AssetKind kind, string path)
    {
        var (root, proof) = Proof(kind);
        var file = Path.Combine(folder, root, path);
        return !path.Split('/').Contains("..") && (File.Exists(file + proof) || (kind == AssetKind.Sound && File.Exists(file + ".wav")));
    }

    /// <summary>
    /// Returns the folder for assets of this kind, and what to add to an asset's path to get one of its files, such as
    /// ".svg" or "/ground.svg".
    /// </summary>
    private static (string Root, string Proof) Proof(AssetKind kind) => kind switch
    {
        AssetKind.Fighter => ("art", "/front.skel.json"),
        AssetKind.Field => ("art", "/ground.svg"),
        AssetKind.Skeleton or AssetKind.Effect => ("art", ".skel.json"),
        AssetKind.Sound => ("sounds", ".json"),
        AssetKind.Video => ("films", ".json"),
        AssetKind.View => ("screens", ".xml"),
        AssetKind.Glyph => (Path.Combine("art", "icons"), ".svg"),
        _ => ("art", ".svg"),
    };

    private static IEnumerable<string> All(string folder, AssetKind kind)
    {
        var (root, proof) = Proof(kind);
        root = Path.Combine(folder, root);
        return !Directory.Exists(root) ? [] : Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(root, file).Replace('\\', '/'))
            .Where(file => file.EndsWith(proof, StringComparison.Ordinal))
            .Select(file => file[..^proof.Length]);
    }

    /// <summary>
    /// Checks that fighters have the animations that the content needs. Fights use the lengths of animations, and a
    /// missing animation would have the length 0.
    /// </summary>
    private void CheckFighters(string folder, Problems problems)
    {
        var animations = Path.Combine(folder, "facts", "animations.json");
        if (problems.All.Count > 0 || !File.Exists(animations))
        {
            return;
        }

        using var lengths = JsonDocument.Parse(File.ReadAllText(animations));
        foreach (var ((_, path), where) in _paths.Where(entry => entry.Key.Kind == AssetKind.Fighter))
        {
            if (!lengths.RootElement.TryGetProperty(path, out var own))
            {
                problems.Add(where, $"Nobody has measured \"{path}\": dotnet run --project src/Art.Tool -- lengths assets/art assets/facts/animations.json");
                continue;
            }

            foreach (var name in UnitAnimationNames.All.Where(name => !own.TryGetProperty(name, out _)))
            {
                problems.Add(where, $"\"{path}\" lacks the animation \"{name}\", which every fighter needs");
            }
        }

        var known = lengths.RootElement.EnumerateObject().SelectMany(static fighter => fighter.Value.EnumerateObject())
            .Select(static animation => animation.Name).ToHashSet();
        foreach (var ((_, name), where) in _paths.Where(entry => entry.Key.Kind == AssetKind.Animation && !known.Contains(entry.Key.Path)))
        {
            problems.Add(where, $"No fighter has the animation \"{name}\"{Problems.Suggest(name, known)}");
        }
    }
}
