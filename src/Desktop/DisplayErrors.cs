using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Logs the errors that an X display reports. Otherwise, its library would end the process at the first one, for
/// example because of a broken graphics driver, and the player would see neither a window nor a message.
/// </summary>
internal static unsafe partial class DisplayErrors
{
    private const string X11 = "libX11.so.6";

    /// <summary>Maximum number of errors that are logged, because a display can report one for each frame.</summary>
    private const int MaxLogged = 20;

    private const int TextLength = 200;

    private static int _count;

    /// <summary>
    /// Starts to log errors. Call this after the window's library has connected to the display, because the library
    /// sets a handler of its own.
    /// </summary>
    public static void Survive() => SetErrorHandler(&OnError);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int OnError(nint display, DisplayError* error)
    {
        if (Interlocked.Increment(ref _count) <= MaxLogged)
        {
            var text = stackalloc byte[TextLength];
            _ = GetErrorText(display, error->Code, text, TextLength);
            Log.Warning($"#app# The display refuses request {error->Request}.{error->Detail}: {Marshal.PtrToStringUTF8((nint)text)}");
        }

        return 0;
    }

    [LibraryImport(X11, EntryPoint = "XSetErrorHandler")]
    private static partial nint SetErrorHandler(delegate* unmanaged[Cdecl]<nint, DisplayError*, int> handler);

    [LibraryImport(X11, EntryPoint = "XGetErrorText")]
    private static partial int GetErrorText(nint display, int code, byte* text, int length);

    private readonly record struct DisplayError(int Type, nint Display, nuint Resource, nuint Serial, byte Code, byte Request, byte Detail);
}
