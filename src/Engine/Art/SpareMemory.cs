using System.Runtime.InteropServices;
using SkiaSharp;

namespace Kesh.Engine.Art;

/// <summary>Memory that the drawing library and the system's C library have freed but keep for later.</summary>
internal static partial class SpareMemory
{
    /// <summary>
    /// Returns this memory to the system, which takes some milliseconds. Call it on a background thread or between two
    /// scenes.
    /// </summary>
    public static void Release()
    {
        SKGraphics.PurgeAllCaches();
        if (!OperatingSystem.IsLinux())
        {
            return;
        }

        try
        {
            _ = Trim(0);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            // The C library isn't glibc. Others keep less.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "malloc_trim")]
    private static partial int Trim(nint rest);
}
