using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>
/// Collects layout groups that have changed, and arranges them before the next drawing. Widths are calculated first,
/// from the outside in, and then heights, because the height of a text depends on its width.
/// </summary>
public sealed class LayoutQueue
{
    /// <summary>
    /// Maximum number of times that the groups are arranged in one frame. Arranging them can call code that changes
    /// sizes again. If groups still change after that, they are arranged in the next frame.
    /// </summary>
    private const int MaxRounds = 8;

    private readonly List<UiRect> _marked = [];
    private readonly List<UiRect> _running = [];
    private bool _isArranging;

    /// <summary>Number of times that a layout was calculated. It doesn't grow while nothing changes.</summary>
    public int RebuildCount { get; private set; }

    /// <summary>Returns the outermost rectangle that has to be arranged again when this one changes, or null.</summary>
    internal static UiRect? RootOf(UiRect rect)
    {
        var root = rect.Group != null || rect.Fit != null ? rect : null;
        for (var above = rect.Node.Parent?.Rect; above?.Group != null; above = above.Node.Parent?.Rect)
        {
            root = above;
        }

        return root;
    }

    internal void Mark(UiRect rect)
    {
        if (RootOf(rect) is { IsQueued: false } root)
        {
            root.IsQueued = true;
            _marked.Add(root);
        }
    }

    /// <summary>
    /// Marks a rectangle whose size has changed. While groups are being arranged, it does nothing, because the
    /// rectangle is arranged after its parent anyway.
    /// </summary>
    internal void MarkResized(UiRect rect)
    {
        if (!_isArranging)
        {
            Mark(rect);
        }
    }

    internal void Run()
    {
        for (var round = 0; _marked.Count > 0 && round < MaxRounds; round++)
        {
            _running.AddRange(_marked);
            _marked.Clear();

            // Start with the outermost groups, because they also arrange the groups inside them.
            _running.Sort(static (a, b) => Depth(a.Node) - Depth(b.Node));
            foreach (var root in _running)
            {
                if (root.IsQueued)
                {
                    root.IsQueued = false;
                    Rebuild(root);
                }
            }

            _running.Clear();
        }
    }

    internal void Rebuild(UiRect root)
    {
        if (!root.Node.IsActive)
        {
            return;
        }

        var outer = _isArranging;
        _isArranging = true;
        try
        {
            RebuildCount++;
            Arrange(root.Node, 0);
            Arrange(root.Node, 1);
        }
        finally
        {
            _isArranging = outer;
        }
    }

    private static int Depth(Node node)
    {
        var depth = 0;
        for (var above = node.Parent; above != null; above = above.Parent)
        {
            depth++;
        }

        return depth;
    }

    private void Arrange(Node node, int axis)
    {
        if (node.Rect is { } rect)
        {
            // Clear the mark before anything changes. A change that marks the rectangle again needs another round.
            rect.IsQueued &= axis != 0;
            if (rect.Fit is { } fit && fit.Fits(axis))
            {
                rect.SetLength(axis, LayoutWish.Of(rect, axis).Preferred);
            }

            rect.Group?.Arrange(axis);
        }

        var children = node.ChildList;
        for (var i = 0; i < children.Count; i++)
        {
            if (children[i].ActiveSelf)
            {
                Arrange(children[i], axis);
            }
        }
    }
}
