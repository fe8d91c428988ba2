using Kesh.Client.Foundation.Assets;
using Kesh.Content.Records;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Engine.Video;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Sounds;

/// <summary>Loads the game's assets. Each type of asset has its own loader.</summary>
public sealed class GameAssets : IAssetSource
{
    private readonly Dictionary<Type, Func<string, object?>> _loaders = [];

    /// <param name="contentFolder">Folder of the packed content, from which byte arrays are read.</param>
    public GameAssets(Stage stage, string contentFolder)
    {
        Set<Sprite>(stage.Art.TryFind);
        Set(path => FindSkeleton(stage, path));

        // The template library of a scene replaces this loader when the scene starts.
        Set<Template>(static _ => null);

        // Videos are scripted fights. The game replaces this loader with one that creates them.
        Set<VideoClip>(static _ => null);

        // Until the sounds are set up, windows are silent.
        Set<SoundActionChainConfig>(static _ => null);
        Set(path => ReadBytes(contentFolder, path));
    }

    /// <summary>
    /// Whether there is a loader for assets of this kind. It may find nothing until the scene, the content or the
    /// sounds are ready.
    /// </summary>
    public bool CanLoad(AssetKind kind) => kind switch
    {
        AssetKind.Picture or AssetKind.Glyph or AssetKind.Field => Knows<Sprite>(),
        AssetKind.Skeleton or AssetKind.Fighter or AssetKind.Effect or AssetKind.Animation => Knows<SkeletonData>(),
        AssetKind.View => Knows<Template>(),
        AssetKind.Sound => Knows<SoundActionChainConfig>(),
        AssetKind.Video => Knows<VideoClip>(),
        _ => false,
    };

    public void Set<T>(Func<string, T?> load)
        where T : class => _loaders[typeof(T)] = load;

    public T? Load<T>(string path)
        where T : class => _loaders.TryGetValue(typeof(T), out var load)
            ? (T?)load(path)
            : throw new NotSupportedException($"Nothing says how to load a {typeof(T).Name}.");

    private bool Knows<T>() => _loaders.ContainsKey(typeof(T));

    private static SkeletonData? FindSkeleton(Stage stage, string path) =>
        FolderPath.Find(stage.Art.Folder, path + ".skel.json") is { } full && File.Exists(full)
            ? stage.Skeletons.Get(path + ".skel.json")
            : null;

    private static byte[]? ReadBytes(string folder, string path) =>
        FolderPath.Find(folder, path) is { } full && File.Exists(full) ? File.ReadAllBytes(full) : null;
}
