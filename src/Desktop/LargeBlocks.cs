using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>
/// Makes the system's C library return large blocks of memory to the system as soon as they are freed.
/// </summary>
internal static partial class LargeBlocks
{
    private const int MmapThreshold = -3;
    private const int Size = 1 << 20;

    /// <summary>
    /// Call this before the window opens. Otherwise, freed textures would stay in the process's memory, because glibc
    /// keeps blocks of a size that was freed before. Other C libraries and systems need no setting.
    /// </summary>
    public static void ReturnWhenFreed()
    {
        if (!OperatingSystem.IsLinux())
        {
            return;
        }

        try
        {
            _ = SetOption(MmapThreshold, Size);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            // The C library isn't glibc.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
