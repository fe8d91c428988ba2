using Kesh.Core.Rooms;
using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Core.Time;

/// <summary>
/// The game's waits, on the main thread's frame loop. What waits for a screen or a scene takes its token, so that
/// nothing fires into a later life of it.
/// </summary>
public static class Waits
{
    private static FrameWaits Loop => FrameLoop.Current.Waits;

    public static Task WaitOneFrame(CancellationToken stop = default) => Loop.NextFrame(stop);

    /// <summary>Displayed frames; 0 is over at once.</summary>
    public static Task WaitFrames(int n, CancellationToken stop = default) => Loop.Frames(n, stop);

    /// <summary>Displayed frames too, not logic frames: for those see <see cref="WaitRoundFrame"/>.</summary>
    public static Task WaitRoundFrames(int n, CancellationToken stop = default) => Loop.Frames(n, stop);

    /// <summary>After this frame was drawn.</summary>
    public static Task WaitForEndOfFrame(CancellationToken stop = default) => Loop.EndOfFrame(stop);

    /// <summary>Until the round's counter of logic frames has come to this one.</summary>
    public static Task WaitRoundFrame(int frame, Func<int> roundFrame, CancellationToken stop = default) =>
        roundFrame() >= frame ? Task.CompletedTask : Loop.Until(() => roundFrame() >= frame, stop);

    /// <summary>Scaled game time.</summary>
    public static Task WaitSeconds(float t, CancellationToken stop = default) =>
        t.Approx(0f) ? Task.CompletedTask : Loop.Seconds(t, stop);

    public static Task WaitSecondsRealtime(float t, CancellationToken stop = default) => Loop.RealSeconds(t, stop);

    /// <summary>Asks once a frame, behind its updates, and never during this call.</summary>
    public static Task WaitForCondition(Func<bool> condition, CancellationToken stop = default) =>
        Loop.Until(condition, stop);

    public static Task WaitPhotonDisconnect(CancellationToken stop = default) => Loop.Until(
        static () => NetworkUtils.Client is { IsConnected: false, InRoom: false, OfflineMode: false }, stop);

    /// <summary>Runs the work on the thread pool and ends in a frame after it; its error ends in the log.</summary>
    public static Task WaitForThreadTask(Action task, CancellationToken stop = default)
    {
        var work = Task.Run(task, CancellationToken.None);
        work.Forget("#app# Work on the thread pool");
        return Loop.Until(() => work.IsCompleted, stop);
    }
}
