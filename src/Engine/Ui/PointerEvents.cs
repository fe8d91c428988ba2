using System.Numerics;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// Raises events for what pointers do on its node. It accepts drags only if one of the drag events has a handler.
/// </summary>
public sealed class PointerEvents : Component, IPressed, IClicked, ILongPressed, IDragged
{
    public event Action<PointerEvent>? Down;

    public event Action<PointerEvent>? Up;

    /// <summary>
    /// Raised when the node should begin or stop to look pressed. See <see cref="IPressed.ShowPress"/>.
    /// </summary>
    public event Action<bool>? PressShown;

    public event Action<PointerEvent>? Click;

    /// <summary>Raised once when a press has been held for half a second.</summary>
    public event Action<PointerEvent>? LongPress;

    public event Action<PointerEvent>? DragBegun;

    public event Action<PointerEvent>? Dragged;

    public event Action<PointerEvent>? DragEnded;

    /// <summary>Whether anything handles presses or clicks.</summary>
    public bool HasHandler => Down != null || Up != null || Click != null || LongPress != null;

    public bool AcceptsDrag(Vector2 movement) => DragBegun != null || Dragged != null || DragEnded != null;

    void IPressed.PointerDown(in PointerEvent pointer) => Down?.Invoke(pointer);

    void IPressed.PointerUp(in PointerEvent pointer) => Up?.Invoke(pointer);

    void IPressed.ShowPress(bool isPressed) => PressShown?.Invoke(isPressed);

    void IClicked.Clicked(in PointerEvent pointer) => Click?.Invoke(pointer);

    void ILongPressed.LongPressed(in PointerEvent pointer) => LongPress?.Invoke(pointer);

    void IDragged.BeginDrag(in PointerEvent pointer) => DragBegun?.Invoke(pointer);

    void IDragged.Drag(in PointerEvent pointer) => Dragged?.Invoke(pointer);

    void IDragged.EndDrag(in PointerEvent pointer) => DragEnded?.Invoke(pointer);
}
