using System.Numerics;

namespace Kesh.Engine.Input;

/// <summary>One moment of a pressed pointer. Positions are window pixels, y up.</summary>
/// <param name="Pointer">0 is the mouse and the first finger.</param>
/// <param name="Start">Where it went down.</param>
/// <param name="Movement">Since the last call.</param>
public readonly record struct PointerEvent(int Pointer, Vector2 Position, Vector2 Start, Vector2 Movement);

// Components that want to know what happens on their node or below it. The nearest node upwards from the topmost
// picture under the pointer gets the calls, with all its components.

public interface IPressed
{
    void PointerDown(in PointerEvent pointer);

    /// <summary>Also called when the press became a drag of something else, or was taken away.</summary>
    void PointerUp(in PointerEvent pointer);
}

/// <summary>Told of the mouse without a pressed button; fingers have nothing of the kind.</summary>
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
    /// <summary>Whether to take a drag in this direction; without a direction, whether to take any at all.</summary>
    bool AcceptsDrag(Vector2 movement);

    /// <summary>A pointer came down that may drag later.</summary>
    /// <returns>Whether that stopped something on its way: then it was no click.</returns>
    bool Grab() => false;

    void BeginDrag(in PointerEvent pointer);

    void Drag(in PointerEvent pointer);

    void EndDrag(in PointerEvent pointer);
}

public interface IWheelTurned
{
    /// <summary>Returns false to leave the turn to what lies further up.</summary>
    bool TurnWheel(Vector2 steps);
}
