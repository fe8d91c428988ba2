using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>A phase of the game that is being measured. What it took is computed when one asks.</summary>
/// <param name="Process">Which phase.</param>
/// <param name="Number">How many times it has started in this process, this one included.</param>
/// <param name="RenderedFrameCount">The displayed frames when it started.</param>
/// <param name="RealtimeStartProcessTime">The real seconds when it started.</param>
/// <param name="Clock">What measures it.</param>
public readonly record struct ProcessInfo(
    Process Process, int Number, int RenderedFrameCount, double RealtimeStartProcessTime, FrameClock Clock)
{
    private const int TargetFrameRate = 60;

    /// <summary>Seconds.</summary>
    public double RealtimeDuration => Clock.RealTime - RealtimeStartProcessTime;

    public int TotalRenderedFrames => Clock.FrameCount - RenderedFrameCount;

    public int TargetRenderedFrames => (int)(RealtimeDuration * TargetFrameRate);

    /// <summary>Below zero when there were more than needed.</summary>
    public int MissedFrames => TargetRenderedFrames - TotalRenderedFrames;
}
