using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// Runs frames while the player moves or resizes the window on Windows. MonoGame's loop stands still until they let go,
/// but the system still asks for new pictures.
/// </summary>
internal sealed class HeldFrames
{
    private const uint WindowEvent = 0x200;
    private const byte Exposed = 3;

    private readonly Game _game;
    private bool _isOver;

    public HeldFrames(Game game)
    {
        _game = game;
        game.Exiting += (_, _) => _isOver = true;

        // On other systems, the loop continues by itself.
        if (OperatingSystem.IsWindows())
        {
            Sdl.Watch(Note);
        }
    }

    /// <summary>
    /// Whether a frame is running. If the system asks for a new picture meanwhile, it doesn't get one. Stays true until
    /// the end of the first frame.
    /// </summary>
    public bool IsInFrame { get; set; } = true;

    /// <summary>Whether the running frame is one of these. MonoGame hasn't reported the latest input yet.</summary>
    public bool AreRunning { get; private set; }

    private int Note(nint data, in SdlEvent happened)
    {
        if (happened is { Type: WindowEvent, Window: Exposed } && !IsInFrame && !_isOver)
        {
            TakeSize();
            AreRunning = true;
            _game.Tick();
            AreRunning = false;
        }

        return 0;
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
}
