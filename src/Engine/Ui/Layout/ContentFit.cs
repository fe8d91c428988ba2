/*
 * While enabled, registers itself as its rectangle's fit, so that LayoutQueue sets the chosen
 * lengths to the preferred ones from LayoutWish.Of.
 */
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui.Layout;

/// <summary>Gives its node the width or height that its content wants.</summary>
public sealed class ContentFit : Component
{
    private bool _width;
    private bool _height;

    public bool Width
    {
        get => _width;
        set
        {
            _width = value;
            Mark();
        }
    }

    public bool Height
    {
        get => _height;
        set
        {
            _height = value;
            Mark();
        }
    }

    internal bool Fits(int axis) => axis == 0 ? _width : _height;

    protected override void OnEnable()
    {
        if (Node.Rect is { } rect)
        {
            // Set this before marking, because LayoutQueue.RootOf finds nothing to queue for a
            // rectangle without a fit, a group or a parent group.
            rect.Fit = this;
            rect.MarkForLayout();
        }
    }

    protected override void OnDisable()
    {
        if (Node.Rect is { } rect)
        {
            rect.Fit = null;
        }
    }

    private void Mark()
    {
        // Changes made earlier need no mark, because OnEnable marks the rectangle.
        if (IsRunning)
        {
            Node.Rect?.MarkForLayout();
        }
    }
}
