using System.Numerics;
using Kesh.Engine.Art;
using Kesh.Engine.Audio;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Particles;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;
using Kesh.Runtime;

namespace Kesh.Engine.Tree;

/// <summary>
/// What one window shows: the tree's root, its clock, its input and the drawn result. A test makes one and steps it;
/// the desktop program does the same with a window around it.
/// </summary>
public sealed class Stage : IDisposable
{
    private readonly RunList<IUpdated> _updated = new();
    private readonly RunList<ILateUpdated> _lateUpdated = new();
    private readonly List<Node> _toDestroy = [];
    private readonly List<InputEvent> _input = [];
    private readonly List<InputEvent> _nextInput = [];
    private readonly IDisposable[] _steps;
    private Vector2 _size;
    private Vector4 _safeInsets;
    private bool _changed = true;

    public Stage(FrameLoop loop, float width, float height)
    {
        Loop = loop;
        _size = new Vector2(width, height);
        Root = new Node(this, "");
        Audio = new AudioEngine(loop);
        Pointers = new PointerInput(this);
        _steps =
        [
            loop.Every(FramePhase.Update, Update),
            loop.Every(FramePhase.LateUpdate, () => _lateUpdated.Run(static component => component.LateUpdate())),
            loop.Every(FramePhase.Draw, Draw),
            loop.Every(FramePhase.EndOfFrame, EndFrame),
        ];
    }

    /// <summary>Raised after the window changed its size or its safe area.</summary>
    public event Action? Resized;

    /// <summary>Raised when the game itself wants to end: the window's owner closes it.</summary>
    public event Action? QuitAsked;

    public FrameLoop Loop { get; }

    public Node Root { get; }

    /// <summary>Shows what isn't on a canvas. Without one, world units are window pixels.</summary>
    public Camera? Camera { get; set; }

    public DrawList DrawList { get; } = new();

    /// <summary>Places what layout groups hold, before each drawing.</summary>
    public LayoutQueue Layout { get; } = new();

    /// <summary>All pictures by name. Without a window they have sizes but no pixels.</summary>
    public ArtLibrary Art { get; set; } = new(AssetFolder.Path("art"));

    /// <summary>All figures by the path of their file below the art's folder.</summary>
    public SkeletonLibrary Skeletons => field ??= new SkeletonLibrary(
        path => File.ReadAllText(Path.Combine(Art.Folder, path)), name => Art.Find(name));

    /// <summary>Recipes of particles, by the path of their file below the art's folder.</summary>
    public Library<ParticleRecipe> Particles => field ??= new Library<ParticleRecipe>(
        "particles", path => ParticleRecipe.Parse(File.ReadAllText(Path.Combine(Art.Folder, path))), _ => ParticleRecipe.StandIn);

    /// <summary>Every sound of the stage. Silent until the window gives it a device.</summary>
    public AudioEngine Audio { get; }

    /// <summary>Fonts and letters for every text of the stage.</summary>
    public Typesetter Typesetter
    {
        get => field ??= new Typesetter(FontLibrary.Packaged, GlyphAtlas.CreateAlone(), Typesetter.IconsOf(Art));
        set;
    }

    /// <summary>Of the window's inside, in pixels.</summary>
    public Vector2 Size
    {
        get => _size;
        set
        {
            value = Vector2.Max(value, Vector2.One);
            if (_size != value)
            {
                _size = value;
                MarkChanged();
                Resized?.Invoke();
            }
        }
    }

    /// <summary>Distances of covered edges (cameras, rounded corners) in pixels: left, bottom, right, top.</summary>
    public Vector4 SafeInsets
    {
        get => _safeInsets;
        set
        {
            if (_safeInsets != value)
            {
                _safeInsets = value;
                Resized?.Invoke();
            }
        }
    }

    /// <summary>The part of the window, in pixels, that nothing covers.</summary>
    public Box SafeArea
    {
        get
        {
            var min = Vector2.Clamp(new Vector2(_safeInsets.X, _safeInsets.Y), Vector2.Zero, _size);
            return new Box(min, Vector2.Clamp(_size - new Vector2(_safeInsets.Z, _safeInsets.W), min, _size));
        }
    }

    /// <summary>Above 1 on dense screens.</summary>
    public float PixelsPerPoint { get; set; } = 1f;

    /// <summary>Nobody can see the window: on a desktop that is what a phone's game in the background is.</summary>
    public bool IsMinimized { get; set; }

    /// <summary>A line for the player while he can't see the window, which asks for his attention with it. None when there is nothing to say.</summary>
    public string? Notice { get; set; }

    public PointerInput Pointers { get; }

    /// <summary>What the device feels, in units of gravity: at rest unless somebody shakes it, and always on a desk.</summary>
    public Vector3 Acceleration { get; set; } = -Vector3.UnitY;

    public KeyboardInput Keyboard { get; } = new();

    public IClipboard Clipboard { get; set; } = new MemoryClipboard();

    /// <summary>The language of the player's system, by its English name.</summary>
    public string SystemLanguage { get; set; } = "English";

    /// <summary>What the player did since the last frame.</summary>
    public IReadOnlyList<InputEvent> Input => _input;

    /// <summary>How often the tree was really drawn: a stage on which nothing changes keeps its last picture.</summary>
    public int DrawnCount { get; private set; }

    /// <summary>Hands the next frame something that the player did.</summary>
    public void Send(in InputEvent happened) => _nextInput.Add(happened);

    public void MarkChanged() => _changed = true;

    public void QuitApplication() => QuitAsked?.Invoke();

    public void Dispose()
    {
        // What lasts longer than scenes stands behind them, and they may still need it while they go.
        while (Root.Children.Count > 0)
        {
            Root.Children[0].DestroyNow();
        }

        Root.DestroyNow();
        Audio.Dispose();
        Array.ForEach(_steps, static step => step.Dispose());
    }

    internal void Register(Component component)
    {
        if (component is IUpdated updated)
        {
            _updated.Add(updated);
        }

        if (component is ILateUpdated late)
        {
            _lateUpdated.Add(late);
        }
    }

    internal void Unregister(Component component)
    {
        if (component is IUpdated updated)
        {
            _updated.Remove(updated);
        }

        if (component is ILateUpdated late)
        {
            _lateUpdated.Remove(late);
        }
    }

    internal void DestroyAtEndOfFrame(Node node) => _toDestroy.Add(node);

    private void Update()
    {
        _input.Clear();
        _input.AddRange(_nextInput);
        _nextInput.Clear();
        Keyboard.BeginFrame();
        for (var i = 0; i < _input.Count; i++)
        {
            Pointers.Take(_input[i]);
            Keyboard.Take(_input[i], !Pointers.IsLocked);
        }

        Pointers.Step();
        _updated.Run(static component => component.Update());
    }

    private void Draw()
    {
        Layout.Run();

        // Once more when the page of letters ran full half-way: what was drawn before that shows wrong ones.
        for (var tries = 0; _changed && tries < 2; tries++)
        {
            _changed = false;
            DrawnCount++;
            DrawList.Clear();
            Draw(Root, DrawScope.For(Camera?.View ?? Matrix3x2.Identity));
            DrawList.Sort();
        }
    }

    private void Draw(Node node, DrawScope scope)
    {
        if (!node.ActiveSelf)
        {
            return;
        }

        node.ChangeScope(ref scope);
        if (scope.Alpha <= 0f)
        {
            return;
        }

        if (!scope.BeginsGroup)
        {
            DrawInside(node, scope);
            return;
        }

        scope.BeginsGroup = false;
        var outer = DrawList.BeginGroup();
        DrawInside(node, scope);
        DrawList.EndGroup(outer, scope.SortKey);
    }

    private void DrawInside(Node node, in DrawScope scope)
    {
        foreach (var component in node.ComponentList)
        {
            if (component is IDrawn drawn && component.IsRunning)
            {
                drawn.Draw(DrawList, scope);
            }
        }

        foreach (var child in node.ChildList)
        {
            Draw(child, scope);
        }
    }

    private void EndFrame()
    {
        for (var i = 0; i < _toDestroy.Count; i++)
        {
            _toDestroy[i].DestroyNow();
        }

        _toDestroy.Clear();
    }
}
