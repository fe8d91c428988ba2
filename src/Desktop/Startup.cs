using System.Diagnostics;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>Tells once where the time went: to the first frame, and to the screen that the player can use.</summary>
internal static class Startup
{
    private static readonly StringBuilder Steps = new();
    private static double _last;
    private static bool _isOver;

    /// <summary>Whether the window has shown anything yet.</summary>
    public static bool HasFrame { get; private set; }

    /// <summary>The step before this call ends here.</summary>
    public static void Mark(string step)
    {
        if (_isOver)
        {
            return;
        }

        var now = SinceProcessStart();
        Steps.Append(Steps.Length > 0 ? ", " : "").Append(step).Append(' ').Append((int)(now - _last));
        _last = now;
    }

    public static void FirstFrameShown()
    {
        if (!HasFrame)
        {
            HasFrame = true;
            Mark("first frame");
            Log.Info($"#app# First frame after {(int)_last} ms: {Steps}");
        }
    }

    /// <summary>What the player can use stands there: home, or a newcomer's first fight.</summary>
    public static void Shown(string screen)
    {
        if (!_isOver)
        {
            Mark("shown");
            _isOver = true;
            Log.Info($"#app# {screen} after {(int)_last} ms: {Steps}");
        }
    }

    private static double SinceProcessStart()
    {
        using var process = Process.GetCurrentProcess();
        return (DateTime.UtcNow - process.StartTime.ToUniversalTime()).TotalMilliseconds;
    }
}
