using System.Diagnostics;
using Kesh.Runtime;

namespace Kesh.Desktop;

/// <summary>
/// Measures and logs how long it takes until the window shows its first, still empty frame, and until the player can do
/// something. Can be used on any thread.
/// </summary>
internal static class Startup
{
    private static readonly Lock Gate = new();
    private static readonly List<(string Name, DateTime End)> Steps = [];
    private static string? _screen;
    private static bool _hasFrame;
    private static bool _isOver;

    /// <summary>Whether the window has shown anything of the game.</summary>
    public static bool HasPicture { get; private set; }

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
                Steps.Add((step, DateTime.UtcNow));
            }
        }
    }

    /// <summary>
    /// Call it when a screen opens in which the player can do something. Its next frame ends the start. Only the first
    /// call counts.
    /// </summary>
    public static void Opened(string screen)
    {
        _screen ??= screen;
        Mark(screen);
    }

    /// <summary>Call it each time when the window has shown a frame.</summary>
    /// <param name="isEmpty">Whether the frame shows nothing of the game.</param>
    public static void FrameShown(bool isEmpty)
    {
        HasPicture |= !isEmpty;
        if (!_hasFrame)
        {
            _hasFrame = true;
            Tell("First frame");
        }

        if (_screen != null && !isEmpty && !_isOver)
        {
            _isOver = true;
            Tell(_screen);
        }
    }

    private static void Tell(string what)
    {
        var now = DateTime.UtcNow;
        using var process = Process.GetCurrentProcess();
        var start = process.StartTime.ToUniversalTime();
        lock (Gate)
        {
            Log.Info($"#app# {what} after {Count(now)} ms: {string.Join(", ", Steps.Select(step => $"{step.Name} {Count(step.End)}"))}");
        }

        int Count(DateTime time) => (int)(time - start).TotalMilliseconds;
    }
}
