using System.Diagnostics;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>Tells once where the time to the first frame went.</summary>
internal static class Startup
{
    private static readonly StringBuilder Steps = new();
    private static double _last;
    private static bool _told;

    /// <summary>The step before this call ends here.</summary>
    public static void Mark(string step)
    {
        var now = SinceProcessStart();
        Steps.Append(Steps.Length > 0 ? ", " : "").Append(step).Append(' ').Append((int)(now - _last));
        _last = now;
    }

    public static void FirstFrameShown()
    {
        if (!_told)
        {
            _told = true;
            Mark("first frame");
            Log.Info($"#app# First frame after {(int)_last} ms: {Steps}");
        }
    }

    private static double SinceProcessStart()
    {
        using var process = Process.GetCurrentProcess();
        return (DateTime.UtcNow - process.StartTime.ToUniversalTime()).TotalMilliseconds;
    }
}
