using Kesh.Engine.Art;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Scenes;

/// <summary>
/// Shows one scene at a time. Loading a scene replaces the previous one, while nodes under <see cref="Lasting"/> stay.
/// </summary>
public sealed class SceneManager
{
    private readonly Stage _stage;
    private readonly Dictionary<string, Template> _scenes = [];
    private Node? _root;

    public SceneManager(Stage stage)
    {
        _stage = stage;
        Lasting = new Node("Lasting", stage.Root);
    }

    /// <summary>Raised after the old scene was destroyed, with its name.</summary>
    public event Action<string>? Unloaded;

    /// <summary>Raised after the new scene was created, with its name.</summary>
    public event Action<string>? Loaded;

    public Stage Stage => _stage;

    /// <summary>Name of the current scene, or empty.</summary>
    public string Active { get; private set; } = "";

    /// <summary>Root of the current scene, or null.</summary>
    public Node? Root => _root;

    /// <summary>Parent of the nodes that stay when scenes change.</summary>
    public Node Lasting { get; }

    /// <summary>
    /// Frees memory at once and returns it to the system, which takes up to 30 milliseconds. Call it when players don't
    /// notice the pause: between two scenes, or when they change to another program.
    /// </summary>
#pragma warning disable RS0030
    public static void Release()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        SpareMemory.Release();
    }

    /// <summary>
    /// Collects the garbage of loading, and marks the scene's own objects as lasting. Otherwise, the next collection
    /// would do that. It takes up to 40 milliseconds, so call it when a short pause matters least.
    /// </summary>
    public static void Settle() => GC.Collect(1, GCCollectionMode.Forced, blocking: true);
#pragma warning restore RS0030

    public void Register(Template scene) => _scenes[scene.Name] = scene;

    public void Load(string name)
    {
        if (!_scenes.TryGetValue(name, out var scene))
        {
            throw new ArgumentException($"There is no scene \"{name}\".", nameof(name));
        }

        if (_root != null)
        {
            var old = Active;
            _root.DestroyNow();
            _root = null;
            Active = "";
            Unloaded?.Invoke(old);
        }

        Active = name;
        _root = scene.Create(_stage.Root);
        Lasting.MoveToLast();
        Loaded?.Invoke(name);
    }

    /// <summary>
    /// Loads a scene in the next frame, after all updates, so that none of the old scene's components is being updated.
    /// </summary>
    public async Task LoadNextFrame(string name, CancellationToken stop = default)
    {
        await _stage.Loop.Waits.NextFrame(stop);
        Load(name);
    }

}
