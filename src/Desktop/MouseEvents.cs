using System.Runtime.InteropServices;
using Kesh.Engine.Input;

namespace Kesh.Desktop;

/// <summary>
/// Collects the events of the mouse, or of the first finger on a touch screen, in their order. Asking for the mouse's
/// state once per frame would miss short taps, and some systems don't report that state while the button is held.
/// </summary>
internal sealed class MouseEvents
{
    private const uint Moved = 0x400;
    private const uint Pressed = 0x401;
    private const uint Released = 0x402;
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
    private int Note(nint data, in Data happened)
    {
        InputKind? kind = happened.Type switch
        {
            Moved => InputKind.PointerMove,
            Pressed when happened.Button == LeftButton => InputKind.PointerDown,
            Released when happened.Button == LeftButton => InputKind.PointerUp,
            _ => null,
        };
        if (kind is { } known)
        {
            _events.Enqueue(new MouseEvent(known, happened.X, happened.Y));
        }

        return 0;
    }

    /// <summary>Fields of the native events for mouse moves, mouse buttons and keys. A move has no button.</summary>
    [StructLayout(LayoutKind.Explicit)]
    internal readonly struct Data
    {
        [FieldOffset(0)]
        public readonly uint Type;

        [FieldOffset(16)]
        public readonly byte Button;

        [FieldOffset(16)]
        public readonly int KeyPlace;

        [FieldOffset(20)]
        public readonly int X;

        [FieldOffset(24)]
        public readonly int Y;
    }
}

/// <param name="X">Distance from the window's left edge, in pixels.</param>
/// <param name="Y">Distance from the window's top edge, in pixels.</param>
internal readonly record struct MouseEvent(InputKind Kind, int X, int Y);
