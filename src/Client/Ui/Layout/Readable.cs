using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Makes a UI element fill its parent, and enlarges the element if its content would be too small to read, for example
/// in a low, wide window.
/// </summary>
/// <remarks>
/// In a large window, the content grows even further, so that the window isn't half empty. Set <see cref="Grows"/> to
/// false to prevent this. The content is never enlarged beyond the available space. If a <see cref="Box"/> is too large
/// for the window, the content is shrunk.
/// </remarks>
public sealed class Readable : Component
{
    /// <summary>Space around <see cref="Box"/> for its title and for buttons at its corners, in units.</summary>
    private static readonly Vector2 Margin = new(60f, 150f);

    private Stage? _stage;
    private UiRect? _parent;
    private UiRect? _box;
    private bool _isFitting;

    /// <summary>
    /// Space that the content needs, in units. Values below the size of the reference canvas apply only to wide
    /// windows.
    /// </summary>
    public Vector2 Least { get; set; } = Canvas.DefaultReference;

    /// <summary>
    /// Whether the content is enlarged to fill large windows. If not, it is enlarged only until it is readable, so that
    /// it covers less of the window.
    /// </summary>
    public bool Grows { get; set; } = true;

    /// <summary>Whether the element keeps its size in windows that aren't wide.</summary>
    public bool OnlyWide { get; set; }

    /// <summary>
    /// The element that must fit into the window; null to use <see cref="Least"/> instead. Set it if the element's size
    /// depends on its content.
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

        // Listen to the parent, too, in case its size changes but the window's doesn't.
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

        if (room.X <= 0f || room.Y <= 0f)
        {
            // The parent has no size while it is being rearranged for another shape of the window.
            return;
        }

        var least = WindowShape.IsWide(Stage.Size) ? Least : Vector2.Max(Least, Canvas.DefaultReference);

        // A box that isn't in the middle has less space on one side, so add twice its distance from the middle.
        var needed = _box == null ? least : _box.Size + Margin + (2f * Vector2.Abs(_box.AnchoredPosition));
        var fitting = room / Vector2.Max(needed, Vector2.One);
        var wanted = (Grows ? Canvas.ReadableIn(Stage) : Canvas.ReadableScale * Stage.PixelsPerPoint) / canvas.ScaleFactor;
        var most = Math.Min(fitting.X, fitting.Y);
        var scale = Math.Max(1f, Math.Min(wanted, most));
        if (_box != null)
        {
            // If the box needs more space than there is, shrink it.
            scale = Math.Min(scale, most);
        }

        if (OnlyWide && !WindowShape.IsWide(Stage.Size))
        {
            scale = 1f;
        }

        // Ignore the size changes that the next lines cause. The size of the box may depend on this element, and the
        // two would update each other endlessly.
        _isFitting = true;
        Node.LocalScale = new Vector2(scale);
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Vector2.Zero, Vector2.One, At.Center);
        (rect.AnchoredPosition, rect.RelativeSize) = (Vector2.Zero, (room / scale) - room);
        _isFitting = false;
    }
}
