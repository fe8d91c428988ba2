using System.Runtime.InteropServices;
using Kesh.Engine.Input;

namespace Kesh.Desktop;

/// <summary>
/// What the mouse or the first finger did, one after the other. Asking once a frame where the mouse is would miss a tap
/// that is shorter than the frame, and some systems don't tell it while the button is held.
/// </summary>
internal sealed class MouseEvents
{
    private const uint Moved = 0x400;
    private const uint Pressed = 0x401;
    private const uint Released = 0x402;
    private const byte LeftButton = 1;

    private readonly Queue<MouseEvent> _events = new();

    // The window's library holds no reference that the garbage collector sees.
    private readonly Sdl.EventWatch _watch;

    public MouseEvents()
    {
        _watch = Note;
        Sdl.AddEventWatch(_watch, 0);
    }

    /// <summary>Of several moves in a row only the last counts.</summary>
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

    /// <summary>Called on the window's own thread while it collects what happened.</summary>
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

    /// <summary>The library's own layout, as far as mouse events share it.</summary>
    [StructLayout(LayoutKind.Explicit)]
    internal readonly struct Data
    {
        [FieldOffset(0)]
        public readonly uint Type;

        [FieldOffset(16)]
        public readonly byte Button;

        [FieldOffset(20)]
        public readonly int X;

        [FieldOffset(24)]
        public readonly int Y;
    }
}

/// <param name="Kind">A move, a press or a release.</param>
/// <param name="X">From the window's left edge.</param>
/// <param name="Y">From its upper edge.</param>
internal readonly record struct MouseEvent(InputKind Kind, int X, int Y);
