using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>The few calls of the library that opens the window which it doesn't offer itself.</summary>
internal static partial class Sdl
{
    private const string Library = "SDL2";
    private const uint Minimized = 0x40;
    private const int UntilFocused = 2;
    private const uint GraphicsVersion = 0x1F02;
    private const uint ErrorBox = 0x10;

    // The same library has another file name on every system.
    private static readonly string[] Files = ["libSDL2-2.0.so.0", "SDL2.dll", "libSDL2-2.0.0.dylib"];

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

    public delegate int EventWatch(nint data, in MouseEvents.Data happened);

    [LibraryImport(Library, EntryPoint = "SDL_AddEventWatch")]
    public static partial void AddEventWatch(EventWatch watch, nint data);

    public static bool IsMinimized(nint window) => (GetWindowFlags(window) & Minimized) != 0;

    /// <summary>In the bar of windows, until the player comes back.</summary>
    public static void AskForAttention(nint window) => _ = FlashWindow(window, UntilFocused);

    /// <summary>Until the player has closed it. It needs no window of the game.</summary>
    public static void ShowError(string title, string text) => _ = ShowSimpleMessageBox(ErrorBox, title, text, 0);

    /// <summary>Only while the window can draw.</summary>
    public static unsafe string GetGraphicsVersion()
    {
        var getString = (delegate* unmanaged<uint, nint>)GetGraphicsFunction("glGetString");
        return getString == null ? "" : Marshal.PtrToStringUTF8(getString(GraphicsVersion)) ?? "";
    }

    [LibraryImport(Library, EntryPoint = "SDL_GetClipboardText")]
    public static partial nint GetClipboardText();

    [LibraryImport(Library, EntryPoint = "SDL_SetClipboardText", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int SetClipboardText(string text);

    /// <summary>Pairs of pointers to a language's and a country's code, the best first; an empty pair ends them.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetPreferredLocales")]
    public static partial nint GetPreferredLocales();

    [LibraryImport(Library, EntryPoint = "SDL_GL_GetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetGraphicsFunction(string name);

    [LibraryImport(Library, EntryPoint = "SDL_FlashWindow")]
    private static partial int FlashWindow(nint window, int operation);

    [LibraryImport(Library, EntryPoint = "SDL_ShowSimpleMessageBox", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int ShowSimpleMessageBox(uint flags, string title, string message, nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowFlags")]
    private static partial uint GetWindowFlags(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_free")]
    public static partial void Free(nint memory);
}
