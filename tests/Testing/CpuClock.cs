using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Kesh.Testing;

/// <summary>
/// Measures the processor time that this thread has used. Other programs on the machine hardly affect it. On systems
/// other than Linux, measures elapsed time instead.
/// </summary>
public static partial class CpuClock
{
    private const int ThreadTime = 3;

    public static double Milliseconds
    {
        get
        {
            if (!OperatingSystem.IsLinux())
            {
                return Stopwatch.GetTimestamp() * 1000.0 / Stopwatch.Frequency;
            }

            _ = GetTime(ThreadTime, out var time);
            return (time.Seconds * 1000.0) + (time.Nanoseconds / 1e6);
        }
    }

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int GetTime(int clock, out Time time);

    private struct Time
    {
        public long Seconds;
        public long Nanoseconds;
    }
}
