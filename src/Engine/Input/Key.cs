namespace Kesh.Engine.Input;

/// <summary>The keys that the engine itself knows; other values of <see cref="InputEvent.Key"/> follow the same numbering.</summary>
public enum Key
{
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Delete = 46,
    A = 65,
    C = 67,
    V = 86,
    X = 88,
    LeftCommand = 91,
    RightCommand = 92,
    LeftShift = 160,
    RightShift = 161,
    LeftControl = 162,
    RightControl = 163,
}
