using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>
/// The system, a key or a closed terminal wants the process gone, often with several signals in a row: it ends in order.
/// Who still has to ask seconds later ends it at once.
/// </summary>
internal static class EndSignals
{
    private const long Patience = 3000;

    /// <summary>Nobody takes them away: Windows would have that wait for a handler that waits for the process's end.</summary>
    private static PosixSignalRegistration[] _registrations = [];

    private static long _asked;

    /// <param name="end">Hears why, on any thread.</param>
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
            // There the process is gone as soon as this returns: so the thread waits for its own end.
            Thread.CurrentThread.Join();
        }
    }
}
