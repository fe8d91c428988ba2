using Kesh.Runtime;

namespace Kesh.Engine.Input;

/// <summary>Takes what is typed while it has the focus.</summary>
public interface IKeyboardTarget
{
    void KeyPressed(Key key);

    void Typed(char character);

    void FocusLost();
}

/// <summary>Which keys are held, and who gets what is typed.</summary>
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

    /// <summary>Somebody had the focus when this frame began: its keys were meant for typing.</summary>
    public bool WasTyping { get; private set; }

    public bool IsShiftHeld => IsHeld(Key.LeftShift) || IsHeld(Key.RightShift);

    /// <summary>The key for shortcuts such as copying, on every system.</summary>
    public bool IsCommandHeld =>
        IsHeld(Key.LeftControl) || IsHeld(Key.RightControl) || IsHeld(Key.LeftCommand) || IsHeld(Key.RightCommand);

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
                // A key that is held on repeats itself: for typing that counts, as a press it doesn't.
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
