using System.Runtime.InteropServices;

namespace Kesh.Desktop;

/// <summary>
/// The system, a key or a closed terminal wants the process gone, often with several signals in a row: it ends in order.
/// Who still has to ask seconds later ends it at once.
/// </summary>
internal sealed class EndSignals : IDisposable
{
    private const long Patience = 3000;

    private readonly Action<string> _end;
    private readonly ManualResetEventSlim _over = new();
    private readonly PosixSignalRegistration[] _registrations;
    private long _asked;

    /// <param name="end">Hears why, on any thread.</param>
    public EndSignals(Action<string> end)
    {
        _end = end;
        _registrations = Array.ConvertAll([PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP], signal => PosixSignalRegistration.Create(signal, Take));
    }

    /// <summary>When all is in order.</summary>
    public void Dispose()
    {
        Array.ForEach(_registrations, static registration => registration.Dispose());
        _over.Set();
    }

    private void Take(PosixSignalContext signal)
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
            _end($"it got the signal {signal.Signal}");
        }

        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT)
        {
            // There the process is gone as soon as this returns.
            _over.Wait();
        }
    }
}
