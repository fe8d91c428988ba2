using System.Diagnostics;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Measures and logs how long it takes until the window shows its first, still empty frame, and until the player can do
/// something.
/// </summary>
internal static class Startup
{
    private static readonly StringBuilder Steps = new();
    private static double _last;
    private static bool _isOver;

    /// <summary>Whether the window has shown its first frame.</summary>
    public static bool HasFrame { get; private set; }

    /// <summary>Records how long a step took. Call it at the end of the step.</summary>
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

    /// <summary>
    /// Records how long the start took. Call it when the home screen or a tutorial dialog is shown. Only the first call
    /// counts.
    /// </summary>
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
