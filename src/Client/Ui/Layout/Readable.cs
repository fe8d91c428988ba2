using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Makes a UI element fill its parent, and enlarges it where its content would be too small to read, as in low, wide
/// windows.
/// </summary>
/// <remarks>
/// In large windows it keeps growing, so that they aren't half empty, unless <see cref="Grows"/> is false. It never
/// grows so much that the content lacks room. A <see cref="Box"/> that is too large for the window shrinks.
/// </remarks>
public sealed class Readable : Component
{
    /// <summary>Room around the box for its title and for buttons at its corners, in units.</summary>
    private static readonly Vector2 Margin = new(60f, 150f);

    private Stage? _stage;
    private UiRect? _parent;
    private UiRect? _box;
    private bool _isFitting;

    /// <summary>
    /// Minimum size of the content in wide windows, in units. In other windows the content is at least as large as the
    /// reference canvas.
    /// </summary>
    public Vector2 Least { get; set; } = Canvas.DefaultReference;

    /// <summary>
    /// Whether the content grows in large windows. If not, it is enlarged only until it is readable, so that it covers
    /// less.
    /// </summary>
    public bool Grows { get; set; } = true;

    /// <summary>
    /// The element that must fit, instead of the minimum size. Use it if the size depends on the content.
    /// </summary>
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

        // The stage may report the new window size before the parent has changed its size.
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

        // The box may be beside the middle, and then it has less room on that side.
        var needed = _box == null ? least : _box.Size + Margin + (2f * Vector2.Abs(_box.AnchoredPosition));
        var fitting = room / Vector2.Max(needed, Vector2.One);
        var readable = Canvas.ReadableScale * Stage.PixelsPerPoint;
        var wanted = (Grows ? Math.Max(Canvas.ReadableIn(Stage.Size), readable) : readable) / canvas.ScaleFactor;
        var most = Math.Min(fitting.X, fitting.Y);
        var scale = Math.Max(1f, Math.Min(wanted, most));
        if (_box != null)
        {
            // The content may need more room than there is. Then the box shrinks.
            scale = Math.Min(scale, most);
        }

        // The size of the box may depend on this element. Without the flag, the two would update each other endlessly.
        _isFitting = true;
        Node.LocalScale = new Vector2(scale);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Vector2.Zero, Vector2.One, At.Center);
        (rect.AnchoredPosition, rect.RelativeSize) = (Vector2.Zero, (room / scale) - room);
        _isFitting = false;
    }
}
