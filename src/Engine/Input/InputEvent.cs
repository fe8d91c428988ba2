using System.Numerics;

namespace Kesh.Engine.Input;

public enum InputKind : byte
{
    PointerDown,
    PointerMove,
    PointerUp,

    /// <summary>The system took the pointer away: nothing is clicked.</summary>
    PointerCancel,
    Wheel,
    KeyDown,
    KeyUp,

    /// <summary>A typed character, after the system's keyboard layout.</summary>
    Text,
    FocusGained,
    FocusLost,
}

/// <summary>One thing that the player's hands did, as the window reports it.</summary>
/// <param name="Pointer">0 is the mouse's left button and the first touch.</param>
/// <param name="Position">Window pixels, y up; for the wheel the steps turned.</param>
/// <param name="Key">The key, or the typed character's code.</param>
public readonly record struct InputEvent(InputKind Kind, int Pointer = 0, Vector2 Position = default, int Key = 0);
