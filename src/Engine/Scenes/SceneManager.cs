using Kesh.Engine.Tree;

namespace Kesh.Engine.Scenes;

/// <summary>
/// One scene at a time stands under the stage's root; loading the next replaces it. Nodes under <see cref="Lasting"/>
/// survive.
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

    /// <summary>Raised after the old scene is gone, with its name.</summary>
    public event Action<string>? Unloaded;

    /// <summary>Raised when the new scene stands, with its name.</summary>
    public event Action<string>? Loaded;

    public Stage Stage => _stage;

    /// <summary>Name of the scene that stands, or empty.</summary>
    public string Active { get; private set; } = "";

    /// <summary>Root of the scene that stands.</summary>
    public Node? Root => _root;

    /// <summary>Holds what stays when scenes change.</summary>
    public Node Lasting { get; }

    /// <summary>
    /// Frees memory at once, with a pause: between two scenes, where the old one's pictures are many, or when the player leaves for
    /// another program, nobody notices it.
    /// </summary>
#pragma warning disable RS0030
    public static void Release() => GC.Collect();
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
            Release();
        }

        Active = name;
        _root = scene.Create(_stage.Root);
        Lasting.MoveToLast();
        Loaded?.Invoke(name);
    }

    /// <summary>Replaces the scene at the start of the next frame, when nobody is in the middle of the old one.</summary>
    public async Task LoadNextFrame(string name, CancellationToken stop = default)
    {
        await _stage.Loop.Waits.NextFrame(stop);
        Load(name);
    }

}
