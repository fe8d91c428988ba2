using System.Runtime.InteropServices;
using Kesh.Engine.Ui;

namespace Kesh.Desktop;

/// <summary>
/// Finds the player's screens and their scales, which each window system reports in its own way. macOS and Wayland
/// enlarge the game's picture themselves, so their scale is always 1.
/// </summary>
internal sealed partial class Screens
{
    private const string X11 = "libX11.so.6";

    /// <summary>
    /// The window system that the library chooses if it can't reach any other. Nobody sees its windows.
    /// </summary>
    private const string Nowhere = "offscreen";

    private readonly string _system = Sdl.GetWindowSystem();

    /// <summary>Scale of all screens; 0 if each has a scale of its own.</summary>
    private float _common;

    public Screens() => Refresh();

    /// <summary>
    /// Finds out whether there is a screen on which players can see a window. Returns the problem, or null if there is
    /// none. Call it after the library has been started.
    /// </summary>
    public static string? FindProblem() =>
        Sdl.GetWindowSystem() == Nowhere && Environment.GetEnvironmentVariable("SDL_VIDEODRIVER") != Nowhere
            ? $"no display can be reached. The variable DISPLAY is {Environment.GetEnvironmentVariable("DISPLAY") ?? "not set"}"
            : null;

    /// <summary>
    /// Reads the scale that all screens have in common. Scales of single screens are always up to date.
    /// </summary>
    public void Refresh() => _common = _system switch
    {
        "windows" => 0f,
        "x11" => ReadCommonScale(),
        _ => 1f,
    };

    /// <summary>
    /// Returns the usable area of each screen, without the system's bars. The main screen comes first.
    /// </summary>
    public List<ScaledArea> Find()
    {
        var screens = new List<ScaledArea>();
        for (var i = 0; i < Sdl.GetScreenCount(); i++)
        {
            if (Sdl.TryGetScreen(i, out var area))
            {
                screens.Add(new ScaledArea(area, GetScaleOf(i)));
            }
        }

        return screens;
    }

    /// <summary>Returns the scale of the screen that shows the window.</summary>
    public float GetScale(nint window) => _common > 0f ? _common : GetScaleOf(Sdl.FindScreen(window));

    private float GetScaleOf(int screen) => _common > 0f ? _common : ScaledArea.FindScale(Sdl.GetDensity(screen));

    /// <summary>
    /// Reads the setting that all programs use for the size of their letters. A connection knows only the value from
    /// the time when it was opened, so this opens a new one.
    /// </summary>
    private static float ReadCommonScale()
    {
        var server = OpenDisplay(0);
        if (server == 0)
        {
            return 1f;
        }

        var scale = ScaledArea.FindScale(Marshal.PtrToStringUTF8(GetDefault(server, "Xft", "dpi")));
        _ = CloseDisplay(server);
        return scale;
    }

    [LibraryImport(X11, EntryPoint = "XOpenDisplay")]
    private static partial nint OpenDisplay(nint name);

    [LibraryImport(X11, EntryPoint = "XCloseDisplay")]
    private static partial int CloseDisplay(nint server);

    [LibraryImport(X11, EntryPoint = "XGetDefault", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetDefault(nint server, string program, string option);
}
