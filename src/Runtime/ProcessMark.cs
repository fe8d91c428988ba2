using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;

namespace Kesh.Runtime;

/// <summary>
/// Identifies a running process in data that several processes share. It contains the start time, because systems reuse
/// process ids.
/// </summary>
public static class ProcessMark
{
    /// <summary>
    /// Allowed difference between start times. The system can report slightly different ones for the same process.
    /// </summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromSeconds(5);

    public static string Own { get; } = MakeOwn();

    /// <summary>Whether the process with this mark is still running.</summary>
    public static bool IsAlive(string mark)
    {
        var parts = mark.Split('-');
        if (parts.Length != 2
            || !int.TryParse(parts[0], CultureInfo.InvariantCulture, out var id)
            || !long.TryParse(parts[1], CultureInfo.InvariantCulture, out var start))
        {
            return false;
        }

        try
        {
            using var process = Process.GetProcessById(id);
            return Math.Abs(SecondsOf(process) - start) <= Tolerance.TotalSeconds;
        }
        catch (Exception error) when (error is ArgumentException or InvalidOperationException or Win32Exception)
        {
            // The process doesn't exist, has just ended, or belongs to another user.
            return false;
        }
    }

    private static string MakeOwn()
    {
        using var process = Process.GetCurrentProcess();
        return string.Create(CultureInfo.InvariantCulture, $"{process.Id}-{SecondsOf(process)}");
    }

    private static long SecondsOf(Process process) => new DateTimeOffset(process.StartTime).ToUnixTimeSeconds();
}
