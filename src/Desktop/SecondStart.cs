using System.Diagnostics;
using System.Runtime.InteropServices;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>Lets a player who starts the game again return to the window that is already open.</summary>
internal static partial class SecondStart
{
    private const int AnyProcess = -1;

    /// <summary>Time between two looks for an answer, in milliseconds.</summary>
    private const int Pause = 20;

    /// <summary>
    /// Finds out whether this game has to open a window. If another game shows the same player on the same display,
    /// waits until it has brought its window to the front.
    /// </summary>
    public static OneWindow Begin(Options options)
    {
        var place = string.Join('-', FindDisplay(), Environment.MachineName, options.Server);
        var window = new OneWindow(DataFolders.Find(options), place, TimeProvider.System);
        if (OperatingSystem.IsWindows())
        {
            // Windows lets only the program that the player has just started come to the front.
            _ = AllowInFront(AnyProcess);
        }

        while (window.MustWait())
        {
            // This process has nothing else to do.
#pragma warning disable RS0030
            Thread.Sleep(Pause);
#pragma warning restore RS0030
        }

        return window;
    }

    /// <summary>Returns the name of the display, or an empty string if the player can have only one.</summary>
    private static string FindDisplay() =>
        OperatingSystem.IsWindows() ? $"{Process.GetCurrentProcess().SessionId}"
        : OperatingSystem.IsMacOS() ? ""
        : Environment.GetEnvironmentVariable("DISPLAY") ?? Environment.GetEnvironmentVariable("WAYLAND_DISPLAY") ?? "";

    [LibraryImport("user32", EntryPoint = "AllowSetForegroundWindow")]
    private static partial int AllowInFront(int process);
}
