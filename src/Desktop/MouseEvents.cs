using Kesh.Engine.Input;

namespace Kesh.Desktop;

/// <summary>
/// Collects the events of the mouse, or of the first finger on a touch screen, in their order. Asking for the mouse's
/// state once per frame would miss short taps and parts of steps of the wheel, and some systems don't report that state
/// while the button is held.
/// </summary>
internal sealed class MouseEvents
{
    private const uint Moved = 0x400;
    private const uint Pressed = 0x401;
    private const uint Released = 0x402;
    private const uint Turned = 0x403;
    private const byte LeftButton = 1;

    private readonly Queue<MouseEvent> _events = new();

    public MouseEvents() => Sdl.Watch(Note);

    /// <summary>Takes the next event. Several moves in a row are combined into one.</summary>
    public bool TryTake(out MouseEvent happened)
    {
        while (_events.TryDequeue(out happened))
        {
            if (happened.Kind != InputKind.PointerMove || !_events.TryPeek(out var next) || next.Kind != InputKind.PointerMove)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Called by the native library on the window's thread.</summary>
    private int Note(nint data, in SdlEvent happened)
    {
        MouseEvent? known = happened.Type switch
        {
            Moved => new MouseEvent(InputKind.PointerMove, happened.X, happened.Y),
            Pressed when happened.Button == LeftButton => new MouseEvent(InputKind.PointerDown, happened.X, happened.Y),
            Released when happened.Button == LeftButton => new MouseEvent(InputKind.PointerUp, happened.X, happened.Y),
            Turned => new MouseEvent(InputKind.Wheel, happened.StepsX, happened.StepsY),
            _ => null,
        };
        if (known is { } one)
        {
            _events.Enqueue(one);
        }

        return 0;
    }
}

/// <param name="X">
/// Distance from the window's left edge, in pixels. For the wheel, the number of steps it turned to the right.
/// </param>
/// <param name="Y">
/// Distance from the window's top edge, in pixels. For the wheel, the number of steps it turned up.
/// </param>
internal readonly record struct MouseEvent(InputKind Kind, float X, float Y);
