using Kesh.Runtime;

namespace Kesh.Engine.Input;

/// <summary>A component that receives what the player types while it has the focus.</summary>
public interface IKeyboardTarget
{
    void KeyPressed(Key key);

    void Typed(char character);

    void FocusLost();
}

/// <summary>Tracks which keys are held, and passes typed text to the component with the focus.</summary>
public sealed class KeyboardInput
{
    private readonly HashSet<Key> _held = [];
    private readonly HashSet<Key> _pressed = [];
    private IKeyboardTarget? _focused;

    public IKeyboardTarget? Focused
    {
        get => _focused;
        set
        {
            if (_focused != value)
            {
                var before = _focused;
                _focused = value;
                before?.FocusLost();
            }
        }
    }

    /// <summary>
    /// Whether a component had the focus when this frame began. If so, the keys of this frame were meant for typing.
    /// </summary>
    public bool WasTyping { get; private set; }

    public bool IsShiftHeld => IsHeld(Key.LeftShift) || IsHeld(Key.RightShift);

    /// <summary>
    /// Whether a key for shortcuts such as copying is held. Control and Command both count on every system.
    /// </summary>
    public bool IsCommandHeld => IsControlHeld || IsLineKeyHeld;

    /// <summary>
    /// Whether a key is held with which others move or delete by words: Control or, on a Mac, Option. That is the left
    /// Alt key. The right one doesn't count, because it may still be held after typing a letter such as "ą".
    /// </summary>
    public bool IsWordKeyHeld => IsControlHeld || IsHeld(Key.LeftAlt);

    /// <summary>
    /// Whether a key is held with which others move or delete up to the end of the line. Only a Mac has it: Command.
    /// </summary>
    public bool IsLineKeyHeld => IsHeld(Key.LeftCommand) || IsHeld(Key.RightCommand);

    /// <summary>
    /// Whether Control is held without Alt. Both together type letters on many keyboards, and Windows reports both for
    /// the right Alt key alone.
    /// </summary>
    private bool IsControlHeld =>
        (IsHeld(Key.LeftControl) || IsHeld(Key.RightControl)) && !IsHeld(Key.LeftAlt) && !IsHeld(Key.RightAlt);

    public bool IsHeld(Key key) => _held.Contains(key);

    /// <summary>Whether the key went down in this frame.</summary>
    public bool WasPressed(Key key) => _pressed.Contains(key);

    internal void BeginFrame()
    {
        _pressed.Clear();
        WasTyping = _focused != null;
    }

    internal void Take(in InputEvent happened, bool isUiEnabled)
    {
        var key = (Key)happened.Key;
        switch (happened.Kind)
        {
            case InputKind.KeyDown:
                // The system repeats this event while a key is held. The focused component receives each repetition,
                // but only the first event counts as a press.
                if (_held.Add(key))
                {
                    _pressed.Add(key);
                }

                break;
            case InputKind.KeyUp:
                _held.Remove(key);
                return;
            case InputKind.FocusLost:
                _held.Clear();
                return;
            case not InputKind.Text:
            case InputKind.Text when IsControlHeld:
                return;
        }

        if (_focused is not { } target || !isUiEnabled)
        {
            return;
        }

        try
        {
            if (happened.Kind == InputKind.Text)
            {
                target.Typed((char)happened.Key);
            }
            else
            {
                target.KeyPressed(key);
            }
        }
        catch (Exception error)
        {
            Log.Error($"#app# {target.GetType().Name} failed on a key", error);
        }
    }
}
