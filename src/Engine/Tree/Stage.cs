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
/// The contents of one window: the tree of nodes, with its clock, input and draw list. A test creates a stage and steps
/// its frame loop; the desktop program does the same and adds a window.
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
    private bool _lostGlyphs;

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

    /// <summary>
    /// Raised after the size or the safe area of the window has changed, or the scale of its screen.
    /// </summary>
    public event Action? Resized;

    /// <summary>Raised when the game wants to quit. The owner of the window should then close it.</summary>
    public event Action? QuitAsked;

    public FrameLoop Loop { get; }

    public Node Root { get; }

    /// <summary>Camera for everything that isn't on a canvas. If it is null, world units are window pixels.</summary>
    public Camera? Camera { get; set; }

    public DrawList DrawList { get; } = new();

    /// <summary>Softens changes of the whole picture.</summary>
    public Dissolve Dissolve { get; } = new();

    /// <summary>Arranges the contents of layout groups before each drawing.</summary>
    public LayoutQueue Layout { get; } = new();

    /// <summary>All pictures by name. Without an <see cref="ArtLoader"/>, they have sizes but no pixels.</summary>
    public ArtLibrary Art { get; set; } = new(AssetFolder.Path("art"));

    /// <summary>All skeletons, by the path of their file in the art folder.</summary>
    public SkeletonLibrary Skeletons => field ??= new SkeletonLibrary(
        path => File.ReadAllText(Path.Combine(Art.Folder, path)), name => Art.Find(name));

    /// <summary>Particle recipes, by the path of their file in the art folder.</summary>
    public Library<ParticleRecipe> Particles => field ??= new Library<ParticleRecipe>(
        "particles", path => ParticleRecipe.Parse(File.ReadAllText(Path.Combine(Art.Folder, path))), _ => ParticleRecipe.StandIn);

    /// <summary>Plays all sounds. It is silent until the window gives it an audio device.</summary>
    public AudioEngine Audio { get; }

    /// <summary>What all texts of the stage share, such as the game's fonts.</summary>
    public Typesetter Typesetter
    {
        get => field ?? (Typesetter = new Typesetter(FontLibrary.Packaged, GlyphAtlas.CreateAlone(), Typesetter.IconsOf(Art)));
        set
        {
            field = value;
            value.Glyphs.Cleared += () =>
            {
                _lostGlyphs = true;
                MarkChanged();
            };
        }
    }

    /// <summary>Size of the window's content, in pixels.</summary>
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

    /// <summary>
    /// Width of the strips at the left, bottom, right and top that cameras or rounded corners may cover, in pixels.
    /// </summary>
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

    /// <summary>The part of the window that nothing covers, in pixels.</summary>
    public Box SafeArea
    {
        get
        {
            var min = Vector2.Clamp(new Vector2(_safeInsets.X, _safeInsets.Y), Vector2.Zero, _size);
            return new Box(min, Vector2.Clamp(_size - new Vector2(_safeInsets.Z, _safeInsets.W), min, _size));
        }
    }

    /// <summary>
    /// How much larger than usual the player's system shows everything; 1.5 on a screen with a scale of 150 %. Small
    /// texts and the distances that a hand moves need this many times as many pixels there.
    /// </summary>
    public float PixelsPerPoint
    {
        get;
        set
        {
            if (field != value)
            {
                field = value;
                Resized?.Invoke();
            }
        }
    } = 1f;

    /// <summary>
    /// Whether the window is minimised. The game then treats the player as away. Everything continues, but the tree
    /// isn't drawn.
    /// </summary>
    public bool IsMinimized { get; set; }

    /// <summary>
    /// Message for a player whose window is minimised; null if there is none. The window passes it on to the player's
    /// system.
    /// </summary>
    public SystemNotice? Notice { get; set; }

    public PointerInput Pointers { get; }

    /// <summary>
    /// Acceleration that the device measures, in units of gravity. On a desktop computer it is always (0, -1, 0), as
    /// for a device at rest.
    /// </summary>
    public Vector3 Acceleration { get; set; } = -Vector3.UnitY;

    public KeyboardInput Keyboard { get; } = new();

    public IClipboard Clipboard { get; set; } = new MemoryClipboard();

    /// <summary>English name of the language of the player's system; "English" if it is unknown.</summary>
    public string SystemLanguage { get; set; } = "English";

    /// <summary>The player's input since the previous frame.</summary>
    public IReadOnlyList<InputEvent> Input => _input;

    /// <summary>Number of times that the tree was drawn. While nothing changes, the previous result is kept.</summary>
    public int DrawnCount { get; private set; }

    /// <summary>Adds input for the next frame.</summary>
    public void Send(in InputEvent happened) => _nextInput.Add(happened);

    public void MarkChanged() => _changed = true;

    public void QuitApplication() => QuitAsked?.Invoke();

    public void Dispose()
    {
        // Destroy the nodes in their order, so that the scene goes first. It may still need the nodes that outlive
        // scenes.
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
        if (IsMinimized)
        {
            // Otherwise, an old frame would appear when the player returns.
            Dissolve.End();
            return;
        }

        if (_changed)
        {
            DrawTree();
        }

        // The glyph atlas can become full while the tree is drawn. It is then emptied, and texts that were drawn before
        // would show wrong characters. Draw the whole tree again in this case.
        if (_lostGlyphs)
        {
            DrawTree();
        }
    }

    private void DrawTree()
    {
        _changed = _lostGlyphs = false;
        DrawnCount++;
        DrawList.Clear();
        Draw(Root, DrawScope.For(Camera?.View ?? Matrix3x2.Identity));
        DrawList.Sort();
    }

    private void Draw(Node node, DrawScope scope)
    {
        if (!node.ActiveSelf)
        {
            return;
        }

        var isCovering = scope.CoversPreviousFrame;
        node.ChangeScope(ref scope);
        if (scope.Alpha <= 0f)
        {
            return;
        }

        if (scope.CoversPreviousFrame && !isCovering)
        {
            DrawList.AddPreviousFrame(scope.SortKey);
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
