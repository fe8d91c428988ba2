using System.Diagnostics;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Measures and logs how long it takes until the window shows its first, still empty frame, and until the player can do
/// something. Can be used on any thread.
/// </summary>
internal static class Startup
{
    private static readonly Lock Gate = new();
    private static readonly StringBuilder Steps = new();
    private static string? _screen;
    private static bool _isOver;

    /// <summary>Whether the window has shown its first frame.</summary>
    public static bool HasFrame { get; private set; }

    /// <summary>
    /// Records when a step has ended, in milliseconds since the start of the process. The window and the game start at
    /// the same time, so their steps alternate.
    /// </summary>
    public static void Mark(string step)
    {
        lock (Gate)
        {
            if (!_isOver)
            {
                Steps.Append(Steps.Length > 0 ? ", " : "").Append(step).Append(' ').Append(SinceProcessStart());
            }
        }
    }

    /// <summary>
    /// Call it when a screen opens in which the player can do something. Its next frame ends the start. Only the first
    /// call counts.
    /// </summary>
    public static void Opened(string screen) => _screen ??= screen;

    /// <summary>Call it each time when the window has shown a frame.</summary>
    public static void FrameShown()
    {
        if (!HasFrame)
        {
            HasFrame = true;
            Log.Info($"#app# First frame after {SinceProcessStart()} ms: {Steps}");
        }

        if (_screen != null && !_isOver)
        {
            _isOver = true;
            Log.Info($"#app# {_screen} after {SinceProcessStart()} ms: {Steps}");
        }
    }

    private static int SinceProcessStart()
    {
        using var process = Process.GetCurrentProcess();
        return (int)(DateTime.UtcNow - process.StartTime.ToUniversalTime()).TotalMilliseconds;
    }
}
