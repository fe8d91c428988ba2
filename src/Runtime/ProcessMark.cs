using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;

namespace Kesh.Runtime;

/// <summary>
/// Names a running program in what several of them keep together. Systems give a number again, so the moment of its start
/// belongs to it.
/// </summary>
public static class ProcessMark
{
    /// <summary>The system tells one process's start a little differently each time.</summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromSeconds(5);

    public static string Own { get; } = MakeOwn();

    /// <summary>Whether the program with this mark still runs.</summary>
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
            // There is none with that number, it has just ended, or it is somebody else's.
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
