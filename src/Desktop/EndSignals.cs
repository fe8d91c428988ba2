using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>
/// Ends the game properly when the system asks for it, for example because of Ctrl+C or a closed terminal. Such signals
/// often arrive several times in a row, so repeated ones are ignored for three seconds. After that, another signal ends
/// the process at once.
/// </summary>
internal static class EndSignals
{
    private const long Patience = 3000;

    /// <summary>
    /// The registrations are never disposed. On Windows, disposing one would wait for its handler, and the handler
    /// waits for the process to end.
    /// </summary>
    private static PosixSignalRegistration[] _registrations = [];

    private static long _asked;

    /// <param name="end">Called with the reason, on any thread.</param>
    public static void Listen(Action<string> end) => _registrations = Array.ConvertAll(
        [PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP], signal => PosixSignalRegistration.Create(signal, context => Take(context, end)));

    private static void Take(PosixSignalContext signal, Action<string> end)
    {
        var now = Environment.TickCount64;
        var asked = Interlocked.CompareExchange(ref _asked, now, 0);
        if (asked != 0 && now - asked > Patience)
        {
            return;
        }

        signal.Cancel = true;
        if (asked == 0)
        {
            end($"it got the signal {signal.Signal}");
        }

        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT)
        {
            // Windows ends the process as soon as this method returns, so block this thread until the game has ended.
            Thread.CurrentThread.Join();
        }
    }
}
