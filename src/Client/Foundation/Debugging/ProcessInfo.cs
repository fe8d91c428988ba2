using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Debugging;

/// <summary>
/// Measures a phase of the game, such as loading a scene. The results cover the time from its start until they are
/// read.
/// </summary>
/// <param name="Number">
/// Number of this run of the phase, counted since the program started; 1 for the first run.
/// </param>
/// <param name="RenderedFrameCount">Number of displayed frames when the phase started.</param>
/// <param name="RealtimeStartProcessTime">
/// The clock's <see cref="FrameClock.MeasuredTime"/> when the phase started, in seconds.
/// </param>
public readonly record struct ProcessInfo(
    Process Process, int Number, int RenderedFrameCount, double RealtimeStartProcessTime, FrameClock Clock)
{
    private const int TargetFrameRate = 60;

    /// <summary>Duration so far, in seconds.</summary>
    public double RealtimeDuration => Clock.MeasuredTime - RealtimeStartProcessTime;

    public int TotalRenderedFrames => Clock.FrameCount - RenderedFrameCount;

    public int TargetRenderedFrames => (int)(RealtimeDuration * TargetFrameRate);

    /// <summary>
    /// Number of frames by which the phase fell short of 60 frames per second; negative if it had more.
    /// </summary>
    public int MissedFrames => TargetRenderedFrames - TotalRenderedFrames;
}
