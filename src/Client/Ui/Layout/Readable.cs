using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Fills its parent and enlarges all that is on it where the window's shape makes it too small to read: low, wide
/// windows have room to the sides. In large ones it grows on, so that they aren't half empty. What is on it must keep the
/// room that it needs; a box that grows too high shrinks.
/// </summary>
public sealed class Readable : Component
{
    /// <summary>Around a box, for its title and its buttons on the corners.</summary>
    private static readonly Vector2 Margin = new(60f, 150f);

    private Stage? _stage;
    private UiRect? _parent;
    private UiRect? _box;
    private bool _isFitting;

    /// <summary>Units that the content needs at least in a wide window. In others it is made for the whole reference canvas.</summary>
    public Vector2 Least { get; set; } = Canvas.DefaultReference;

    /// <summary>Without it, what can be read is large enough: more would cover what the player looks at.</summary>
    public bool Grows { get; set; } = true;

    /// <summary>Needs the room instead: its size is known only when its content is.</summary>
    public UiRect? Box
    {
        get => _box;
        set
        {
            _box = value;
            value?.SizeChanged += Fit;
            Fit();
        }
    }

    protected override void OnEnable()
    {
        _stage = Stage;
        _stage.Resized += Fit;

        // The window may be told of before the parent has followed it.
        _parent = Node.Parent?.Rect;
        _parent?.SizeChanged += Fit;
        Fit();
    }

    protected override void OnDisable()
    {
        _stage!.Resized -= Fit;
        _parent?.SizeChanged -= Fit;
    }

    private void Fit()
    {
        if (_isFitting || !IsRunning || Node is not { Rect: { } rect, Parent.Rect.Size: var room } || Canvas.Of(Node) is not { } canvas)
        {
            return;
        }

        var least = WindowShape.IsWide(Stage.Size) ? Least : Vector2.Max(Least, Canvas.DefaultReference);

        // A box beside the middle has less room on that side.
        var needed = _box == null ? least : _box.Size + Margin + (2f * Vector2.Abs(_box.AnchoredPosition));
        var fitting = room / Vector2.Max(needed, Vector2.One);
        var readable = Canvas.ReadableScale * Stage.PixelsPerPoint;
        var wanted = (Grows ? Math.Max(Canvas.ReadableIn(Stage.Size), readable) : readable) / canvas.ScaleFactor;
        var most = Math.Min(fitting.X, fitting.Y);
        var scale = Math.Max(1f, Math.Min(wanted, most));
        if (_box != null)
        {
            // Its content may be more than fits.
            scale = Math.Min(scale, most);
        }

        // A box that takes its size from here would go on asking.
        _isFitting = true;
        Node.LocalScale = new Vector2(scale);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Vector2.Zero, Vector2.One, At.Center);
        (rect.AnchoredPosition, rect.RelativeSize) = (Vector2.Zero, (room / scale) - room);
        _isFitting = false;
    }
}
