using Kesh.Core.Rooms;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Core.Time;

/// <summary>
/// Lets code of the main thread wait without blocking the thread. Pass the token of a window or scene, so that a wait
/// can't continue after the window has been closed and opened again.
/// </summary>
public static class Waits
{
    private static FrameWaits Loop => FrameLoop.Current.Waits;

    public static Task WaitOneFrame(CancellationToken stop = default) => Loop.NextFrame(stop);

    /// <summary>Waits for a number of displayed frames; 0 ends at once.</summary>
    public static Task WaitFrames(int n, CancellationToken stop = default) => Loop.Frames(n, stop);

    /// <summary>
    /// Waits for displayed frames, not for logic frames. To wait for a logic frame, use <see cref="WaitRoundFrame"/>.
    /// </summary>
    public static Task WaitRoundFrames(int n, CancellationToken stop = default) => Loop.Frames(n, stop);

    /// <summary>
    /// Waits until everything else in this frame is done. The window shows the frame only after that.
    /// </summary>
    public static Task WaitForEndOfFrame(CancellationToken stop = default) => Loop.EndOfFrame(stop);

    /// <summary>Waits until the round has reached this logic frame.</summary>
    public static Task WaitRoundFrame(int frame, Func<int> roundFrame, CancellationToken stop = default) =>
        roundFrame() >= frame ? Task.CompletedTask : Loop.Until(() => roundFrame() >= frame, stop);

    /// <summary>Waits for scaled game time, in seconds.</summary>
    public static Task WaitSeconds(float t, CancellationToken stop = default) =>
        t.Approx(0f) ? Task.CompletedTask : Loop.Seconds(t, stop);

    public static Task WaitSecondsRealtime(float t, CancellationToken stop = default) => Loop.RealSeconds(t, stop);

    /// <summary>
    /// Waits until the condition is true. It is tested once per frame after the updates, and never during this call.
    /// </summary>
    public static Task WaitForCondition(Func<bool> condition, CancellationToken stop = default) =>
        Loop.Until(condition, stop);

    public static Task WaitPhotonDisconnect(CancellationToken stop = default) => Loop.Until(
        static () => NetworkUtils.Client is { IsConnected: false, InRoom: false, OfflineMode: false }, stop);

    /// <summary>Runs the action on the thread pool and waits for its end. An error is logged.</summary>
    public static Task WaitForThreadTask(Action task, CancellationToken stop = default)
    {
        var work = Task.Run(task, CancellationToken.None);
        work.Forget("#app# Work on the thread pool");
        return Loop.Until(() => work.IsCompleted, stop);
    }
}
