using System.Numerics;

namespace Kesh.Engine.Input;

public enum InputKind : byte
{
    PointerDown,
    PointerMove,
    PointerUp,

    /// <summary>The system has taken the pointer away, so nothing is clicked.</summary>
    PointerCancel,
    Wheel,
    KeyDown,
    KeyUp,

    /// <summary>A typed character, according to the player's keyboard layout.</summary>
    Text,
    FocusGained,
    FocusLost,
}

/// <summary>A single input from the player, as the window reports it.</summary>
/// <param name="Pointer">Number of the pointer. 0 is the left mouse button or the first touch.</param>
/// <param name="Position">Position in window pixels with y up. For the wheel, the number of steps it turned.</param>
/// <param name="Key">The key, or the code of the typed character.</param>
public readonly record struct InputEvent(InputKind Kind, int Pointer = 0, Vector2 Position = default, int Key = 0);
