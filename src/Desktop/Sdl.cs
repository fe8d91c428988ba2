using System.Drawing;
using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>The functions of the SDL library that the game calls directly.</summary>
internal static partial class Sdl
{
    private const string Library = "SDL2";
    private const uint Minimized = 0x40;
    private const uint Maximized = 0x80;
    private const uint FullScreen = 0x1;
    private const int UntilFocused = 2;
    private const uint GraphicsVersion = 0x1F02;
    private const uint LargestTexture = 0x0D33;
    private const uint ErrorBox = 0x10;
    private const uint FirstKeyEvent = 0x300;
    private const uint LastMouseEvent = 0x403;

    // The library's file has a different name on each system.
    private static readonly string[] Files = ["libSDL2-2.0.so.0", "SDL2.dll", "libSDL2-2.0.0.dylib"];

    // One setting for each way in which the library finds game controllers on Windows and macOS. The last one keeps it
    // from asking those that it has found on Linux for news every millisecond.
    private static readonly string[] ControllerHints =
    [
        "SDL_DIRECTINPUT_ENABLED", "SDL_XINPUT_ENABLED", "SDL_JOYSTICK_HIDAPI", "SDL_JOYSTICK_RAWINPUT",
        "SDL_JOYSTICK_WGI", "SDL_JOYSTICK_IOKIT", "SDL_JOYSTICK_MFI", "SDL_AUTO_UPDATE_JOYSTICKS",
    ];

    // Keep references to the delegates, because the garbage collector doesn't see those in the native library.
    private static readonly List<EventWatch> Watches = [];

    static Sdl() => NativeLibrary.SetDllImportResolver(
        typeof(Sdl).Assembly,
        static (name, assembly, path) =>
        {
            foreach (var file in name == Library ? Files : [])
            {
                if (NativeLibrary.TryLoad(file, assembly, path, out var handle))
                {
                    return handle;
                }
            }

            return 0;
        });

    public delegate int EventWatch(nint data, in SdlEvent happened);

    /// <summary>Calls a method for each native event from now on, on the window's thread.</summary>
    public static void Watch(EventWatch watch)
    {
        Watches.Add(watch);
        AddEventWatch(watch, 0);
    }

    public static bool IsMinimized(nint window) => (GetWindowFlags(window) & Minimized) != 0;

    /// <summary>Whether the window is neither minimized, maximized nor in full screen.</summary>
    public static bool HasOwnSize(nint window) => (GetWindowFlags(window) & (Minimized | Maximized | FullScreen)) == 0;

    /// <summary>
    /// Finds the usable area of a screen, without the system's bars. Returns false if the screen is gone.
    /// </summary>
    /// <param name="display">Number of the screen. The main screen has the number 0.</param>
    public static bool TryGetScreen(int display, out Rectangle screen)
    {
        var isKnown = GetDisplayUsableBounds(display, out var bounds) == 0;
        screen = new Rectangle(bounds.X, bounds.Y, bounds.Width, bounds.Height);
        return isKnown;
    }

    /// <summary>
    /// Returns the number of pixels that a screen has per inch, or 0 if it is unknown. On Windows, this follows the
    /// scale in the system's settings. On other systems, it is the density of the hardware.
    /// </summary>
    public static float GetDensity(int display) => GetDisplayDensity(display, 0, out var density, 0) == 0 ? density : 0f;

    /// <summary>Returns the name of the window system, such as "windows", "x11" or "wayland".</summary>
    public static string GetWindowSystem() => Marshal.PtrToStringUTF8(GetVideoDriver()) ?? "";

    /// <summary>Returns the window's position and size without its frame.</summary>
    public static Rectangle GetPlace(nint window)
    {
        GetWindowPosition(window, out var x, out var y);
        GetWindowSize(window, out var width, out var height);
        return new Rectangle(x, y, width, height);
    }

    /// <summary>
    /// Sets the name under which the system lists the game, for example among the programs that keep the screen on.
    /// Call it before the window opens.
    /// </summary>
    public static void SetAppName(string name) => _ = SetHint("SDL_APP_NAME", name);

    /// <summary>
    /// Lets the click with which the player returns to the window also press what is under the pointer. On macOS, it
    /// only activates the window, because players are used to that. Call it before the window opens.
    /// </summary>
    public static void UseFirstClick()
    {
        if (!OperatingSystem.IsMacOS())
        {
            _ = SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
        }
    }

    /// <summary>
    /// Keeps the library from looking for game controllers, because that can take half a minute with some keyboards.
    /// Call it before the window opens.
    /// </summary>
    public static void IgnoreControllers()
    {
        foreach (var hint in ControllerHints)
        {
            _ = SetHint(hint, "0");
        }
    }

    /// <summary>
    /// Shows the window in front of all others, even if it is minimised. Systems that don't allow this highlight it in
    /// the taskbar.
    /// </summary>
    public static void ComeToFront(nint window)
    {
        if (IsMinimized(window))
        {
            RestoreWindow(window);
        }

        RaiseWindow(window);
    }

    /// <summary>Highlights the window in the taskbar until the player returns to it.</summary>
    public static void AskForAttention(nint window) => _ = FlashWindow(window, UntilFocused);

    /// <summary>Shows a message box and waits until the player closes it. Works without a window.</summary>
    public static void ShowError(string title, string text) => _ = ShowSimpleMessageBox(ErrorBox, title, text, 0);

    /// <summary>
    /// Returns the version of OpenGL that the game draws with. Works only on a thread with a current OpenGL context.
    /// </summary>
    public static unsafe string GetGraphicsVersion()
    {
        var getString = (delegate* unmanaged<uint, nint>)GetGraphicsFunction("glGetString");
        return getString == null ? "" : Marshal.PtrToStringUTF8(getString(GraphicsVersion)) ?? "";
    }

    /// <summary>
    /// Returns the maximum width and height of a texture, in pixels; 0 if it is unknown. Works only on a thread with a
    /// current OpenGL context.
    /// </summary>
    public static unsafe int GetLargestTexture()
    {
        var size = 0;
        var getNumber = (delegate* unmanaged<uint, int*, void>)GetGraphicsFunction("glGetIntegerv");
        if (getNumber != null)
        {
            getNumber(LargestTexture, &size);
        }

        return size;
    }

    /// <summary>
    /// Waits until everything has been drawn. Works only on a thread with a current OpenGL context.
    /// </summary>
    public static unsafe void FinishDrawing()
    {
        var finish = (delegate* unmanaged<void>)GetGraphicsFunction("glFinish");
        if (finish != null)
        {
            finish();
        }
    }

    /// <summary>
    /// Sets for how many of the screen's refreshes each picture is shown; 0 never waits for the screen. Returns false
    /// if the system can't wait for it. Works only on a thread with a current OpenGL context.
    /// </summary>
    public static bool TryWaitForScreen(int refreshes) => SetSwapInterval(refreshes) == 0;

    /// <summary>
    /// Returns how many times per second the screen that shows the window refreshes its picture, rounded down; 0 if it
    /// is unknown.
    /// </summary>
    public static int GetScreenRate(nint window) =>
        // Windows reports a rate of 1 for screens that use the hardware's default, for example in virtual machines.
        GetDisplayMode(FindScreen(window), out var mode) == 0 && mode.Rate > 1 ? mode.Rate : 0;

    /// <summary>
    /// Waits until the system reports something, such as that the player returns to the window, but not longer than a
    /// number of milliseconds.
    /// </summary>
    public static void WaitForEvent(int longest) => _ = WaitEventTimeout(0, longest);

    /// <summary>Drops everything that the player has done with the keyboard and the mouse so far.</summary>
    public static void ForgetInput()
    {
        PumpEvents();
        FlushEvents(FirstKeyEvent, LastMouseEvent);
    }

    [LibraryImport(Library, EntryPoint = "SDL_GetClipboardText")]
    public static partial nint GetClipboardText();

    [LibraryImport(Library, EntryPoint = "SDL_SetClipboardText", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int SetClipboardText(string text);

    /// <summary>
    /// Returns the languages that the player prefers, the first choice first. Each is a pair of pointers: one to the
    /// code of the language, and one to that of the country. An empty pair marks the end.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetPreferredLocales")]
    public static partial nint GetPreferredLocales();

    /// <summary>Lets the screen switch off and lock itself while the player does nothing.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_EnableScreenSaver")]
    public static partial void LetScreenSleep();

    [LibraryImport(Library, EntryPoint = "SDL_DisableScreenSaver")]
    public static partial void KeepScreenOn();

    [LibraryImport(Library, EntryPoint = "SDL_SetHint", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetHint(string name, string value);

    [LibraryImport(Library, EntryPoint = "SDL_AddEventWatch")]
    private static partial void AddEventWatch(EventWatch watch, nint data);

    [LibraryImport(Library, EntryPoint = "SDL_WaitEventTimeout")]
    private static partial int WaitEventTimeout(nint happened, int milliseconds);

    [LibraryImport(Library, EntryPoint = "SDL_PumpEvents")]
    private static partial void PumpEvents();

    [LibraryImport(Library, EntryPoint = "SDL_FlushEvents")]
    private static partial void FlushEvents(uint first, uint last);

    [LibraryImport(Library, EntryPoint = "SDL_GL_GetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetGraphicsFunction(string name);

    [LibraryImport(Library, EntryPoint = "SDL_GL_SetSwapInterval")]
    private static partial int SetSwapInterval(int refreshes);

    [LibraryImport(Library, EntryPoint = "SDL_RestoreWindow")]
    private static partial void RestoreWindow(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_RaiseWindow")]
    private static partial void RaiseWindow(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_FlashWindow")]
    private static partial int FlashWindow(nint window, int operation);

    [LibraryImport(Library, EntryPoint = "SDL_ShowSimpleMessageBox", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int ShowSimpleMessageBox(uint flags, string title, string message, nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowFlags")]
    private static partial uint GetWindowFlags(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentVideoDriver")]
    private static partial nint GetVideoDriver();

    [LibraryImport(Library, EntryPoint = "SDL_GetNumVideoDisplays")]
    public static partial int GetScreenCount();

    /// <summary>Returns the number of the screen that shows the window's middle, or -1 if it is unknown.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetWindowDisplayIndex")]
    public static partial int FindScreen(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetDisplayDPI")]
    private static partial int GetDisplayDensity(int display, nint diagonal, out float horizontal, nint vertical);

    [LibraryImport(Library, EntryPoint = "SDL_GetDisplayUsableBounds")]
    private static partial int GetDisplayUsableBounds(int display, out Bounds bounds);

    [LibraryImport(Library, EntryPoint = "SDL_GetCurrentDisplayMode")]
    private static partial int GetDisplayMode(int display, out DisplayMode mode);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowPosition")]
    private static partial void GetWindowPosition(nint window, out int x, out int y);

    [LibraryImport(Library, EntryPoint = "SDL_SetWindowPosition")]
    public static partial void SetWindowPosition(nint window, int x, int y);

    [LibraryImport(Library, EntryPoint = "SDL_ShowWindow")]
    public static partial void ShowWindow(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowSize")]
    private static partial void GetWindowSize(nint window, out int width, out int height);

    [LibraryImport(Library, EntryPoint = "SDL_free")]
    public static partial void Free(nint memory);

    private readonly record struct Bounds(int X, int Y, int Width, int Height);

    private readonly record struct DisplayMode(uint Format, int Width, int Height, int Rate, nint Data);
}
