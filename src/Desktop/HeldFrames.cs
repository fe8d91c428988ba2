using System.Runtime.InteropServices;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// Runs frames while the player moves or resizes the window on Windows, or opens its menu. MonoGame's loop stands still
/// until they let go, but the system's timers continue.
/// </summary>
internal sealed partial class HeldFrames
{
    /// <summary>Time between two calls of the timer, in milliseconds. Windows allows no shorter one.</summary>
    private const uint Interval = 10;

    private const uint InMoveOrResize = 0x2;
    private const uint InMenu = 0x4;

    private readonly Game _game;

    /// <summary>Keeps a reference, because the garbage collector doesn't see the system's.</summary>
    private readonly TimerCall _onTimer;

    public HeldFrames(Game game)
    {
        (_game, _onTimer) = (game, OnTimer);

        // On other systems, the loop continues by itself.
        if (OperatingSystem.IsWindows())
        {
            var timer = SetTimer(0, 0, Interval, _onTimer);
            game.Exiting += (_, _) => KillTimer(0, timer);
        }
    }

    private delegate void TimerCall(nint window, uint message, nuint timer, uint time);

    /// <summary>
    /// Whether a frame is running. No other frame begins meanwhile. Stays true until the end of the first frame.
    /// </summary>
    public bool IsInFrame { get; set; } = true;

    /// <summary>Whether the running frame is one of these. MonoGame hasn't reported the latest input yet.</summary>
    public bool AreRunning { get; private set; }

    /// <summary>Whether the system waits until the player lets go of the window or closes its menu.</summary>
    private static bool IsHeld()
    {
        var thread = new ThreadState { Size = Marshal.SizeOf<ThreadState>() };
        return GetThreadState(GetCurrentThreadId(), ref thread) != 0 && (thread.Flags & (InMoveOrResize | InMenu)) != 0;
    }

    /// <summary>Called by the system on the window's thread, also between the frames of MonoGame's loop.</summary>
    private void OnTimer(nint window, uint message, nuint timer, uint time)
    {
        if (!IsInFrame && IsHeld())
        {
            TakeSize();
            AreRunning = true;
            _game.Tick();
            AreRunning = false;
        }
    }

    /// <summary>Does what MonoGame does later, when it learns that the window has another size.</summary>
    private void TakeSize()
    {
        var size = Sdl.GetPlace(_game.Window.Handle).Size;
        var device = _game.GraphicsDevice;
        var picture = device.PresentationParameters;
        if ((picture.BackBufferWidth, picture.BackBufferHeight) != (size.Width, size.Height))
        {
            (picture.BackBufferWidth, picture.BackBufferHeight) = (size.Width, size.Height);
            device.Viewport = new Viewport(0, 0, size.Width, size.Height);
            device.ScissorRectangle = new Rectangle(0, 0, size.Width, size.Height);
        }
    }

    [LibraryImport("user32")]
    private static partial nuint SetTimer(nint window, nuint timer, uint interval, TimerCall call);

    [LibraryImport("user32")]
    private static partial int KillTimer(nint window, nuint timer);

    [LibraryImport("user32", EntryPoint = "GetGUIThreadInfo")]
    private static partial int GetThreadState(uint thread, ref ThreadState state);

    [LibraryImport("kernel32")]
    private static partial uint GetCurrentThreadId();

    /// <summary>The first fields of a structure that has 72 bytes on 64-bit systems.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 72)]
    private struct ThreadState
    {
        public int Size;
        public uint Flags;
    }
}
