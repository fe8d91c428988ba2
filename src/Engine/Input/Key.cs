namespace Kesh.Engine.Input;

/// <summary>
/// Keys that code can refer to by name. <see cref="InputEvent.Key"/> uses the same numbers, but can also contain the
/// numbers of other keys.
/// </summary>
public enum Key
{
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Delete = 46,
    D1 = 49,
    D2 = 50,
    A = 65,
    C = 67,
    E = 69,
    L = 76,
    Q = 81,
    T = 84,
    V = 86,
    W = 87,
    X = 88,
    LeftCommand = 91,
    RightCommand = 92,
    LeftShift = 160,
    RightShift = 161,
    LeftControl = 162,
    RightControl = 163,
    LeftAlt = 164,
    RightAlt = 165,
}
