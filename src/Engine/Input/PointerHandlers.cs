using System.Numerics;

namespace Kesh.Engine.Input;

/// <summary>State of a pressed pointer at one moment. Positions are in window pixels with y up.</summary>
/// <param name="Pointer">0 is the mouse or the first touch.</param>
/// <param name="Start">Position where the pointer was pressed.</param>
/// <param name="Movement">
/// Movement since the previous call of <see cref="IDragged.Drag"/>; in its first call, since the press. In calls of
/// other methods, it is (0, 0).
/// </param>
public readonly record struct PointerEvent(int Pointer, Vector2 Position, Vector2 Start, Vector2 Movement);

// A component implements the interfaces in this file to learn what pointers do on its node or below it. The search for
// a component starts at the topmost UI element under the pointer and goes up. It ends at the first node with a matching
// component. If this node has several matching components, all of them are called. The wheel is different: components
// are called one after the other, until one returns true.
//
// Components that are hidden or switched off aren't called. But if they have learned that a press or a drag began, they
// also learn how it continues and ends, even if they are hidden in the meantime.

public interface IPressed
{
    void PointerDown(in PointerEvent pointer)
    {
    }

    /// <summary>
    /// Called when the pointer is released, but also if the press becomes a drag of another node or is cancelled. The
    /// node may be hidden by then.
    /// </summary>
    void PointerUp(in PointerEvent pointer)
    {
    }

    /// <summary>
    /// Called when the node should begin or stop to look pressed. It looks pressed until the pointer is released,
    /// except while the pointer is beside a node that can be clicked. A release would have no effect there.
    /// </summary>
    void ShowPress(bool isPressed)
    {
    }
}

/// <summary>A component that reacts to the mouse without a pressed button. Touches never call it.</summary>
public interface IHovered
{
    void PointerEntered();

    void PointerLeft();
}

public interface IClicked
{
    void Clicked(in PointerEvent pointer);
}

public interface ILongPressed
{
    void LongPressed(in PointerEvent pointer);
}

public interface IDragged
{
    /// <summary>Whether to accept a drag in this direction; with (0, 0), in at least one direction.</summary>
    bool AcceptsDrag(Vector2 movement);

    /// <summary>
    /// Called when a pointer is pressed on the node, before it is known whether the player will drag it.
    /// </summary>
    /// <returns>
    /// Whether the press was only meant to stop something that moves, such as a scrolling list. If so, it isn't a
    /// click.
    /// </returns>
    bool Grab() => false;

    void BeginDrag(in PointerEvent pointer);

    void Drag(in PointerEvent pointer);

    void EndDrag(in PointerEvent pointer);
}

public interface IWheelTurned
{
    /// <summary>
    /// Called when the player turns the wheel. Returns false to let the components on parent nodes react instead.
    /// </summary>
    bool TurnWheel(Vector2 steps);
}
