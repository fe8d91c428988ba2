using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Views;

public enum SwipeContext { Global, Deck }

/// <summary>
/// Defines what a swipe over this element changes: the tab of the home screen or the deck. A swipe that is too short or
/// too slow changes nothing, and it isn't a click on what is inside the element, either.
/// </summary>
public sealed class SwipableObject : Component, IDragged
{
    [Markup.Authored]
    public SwipeContext Context { get; set; }

    bool IDragged.AcceptsDrag(Vector2 movement) => true;

    void IDragged.BeginDrag(in PointerEvent pointer)
    {
    }

    void IDragged.Drag(in PointerEvent pointer)
    {
    }

    void IDragged.EndDrag(in PointerEvent pointer)
    {
    }
}
