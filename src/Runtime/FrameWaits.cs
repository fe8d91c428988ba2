namespace Kesh.Runtime;

/// <summary>
/// Lets the main thread wait by awaiting tasks. The awaiting code continues in the frame in which its wait ends. If
/// several waits end at the same point of a frame, the one that began first ends first. Cancelling a wait cancels its
/// task.
/// </summary>
public sealed class FrameWaits
{
    private readonly FrameLoop _loop;
    private readonly List<Wait> _frame = [];
    private readonly List<Wait> _endOfFrame = [];
    private bool _isOver;

    internal FrameWaits(FrameLoop loop) => _loop = loop;

    public Task NextFrame(CancellationToken stop = default) => Frames(1, stop);

    /// <summary>Waits for this number of frames; 0 ends at once.</summary>
    public Task Frames(int count, CancellationToken stop = default)
    {
        if (count <= 0)
        {
            return Done(stop);
        }

        var due = _loop.Clock.FrameCount + count;
        return Add(_frame, () => _loop.Clock.FrameCount >= due, stop);
    }

    /// <summary>
    /// Waits until everything else in this frame is done. The window shows the frame only after that.
    /// </summary>
    public Task EndOfFrame(CancellationToken stop = default) => Add(_endOfFrame, static () => true, stop);

    /// <summary>Waits for scaled game time, which stops while the time scale is 0.</summary>
    public Task Seconds(double seconds, CancellationToken stop = default)
    {
        var due = _loop.Clock.Time + seconds;
        return Add(_frame, () => _loop.Clock.Time >= due, stop);
    }

    public Task RealSeconds(double seconds, CancellationToken stop = default)
    {
        var due = _loop.Clock.RealTime + seconds;
        return Add(_frame, () => _loop.Clock.RealTime >= due, stop);
    }

    /// <summary>
    /// Waits until the condition is true. It is tested once per frame after the updates, and never during this call.
    /// </summary>
    public Task Until(Func<bool> condition, CancellationToken stop = default) => Add(_frame, condition, stop);

    internal void RunFramePhase() => Run(_frame);

    internal void RunEndOfFrame() => Run(_endOfFrame);

    internal void CancelAll()
    {
        foreach (var wait in (Wait[])[.. _frame, .. _endOfFrame])
        {
            wait.TrySetCanceled();
        }

        // Don't clear the lists here, because one of them may be in use: code that continues after a wait can end the
        // loop.
        _isOver = true;
    }

    private static Task Done(CancellationToken stop) =>
        stop.IsCancellationRequested ? Task.FromCanceled(stop) : Task.CompletedTask;

    private Task Add(List<Wait> list, Func<bool> isOver, CancellationToken stop)
    {
        if (stop.IsCancellationRequested || _isOver)
        {
            return Task.FromCanceled(_isOver ? new CancellationToken(canceled: true) : stop);
        }

        var wait = new Wait(isOver, stop);
        list.Add(wait);
        return wait.Task;
    }

    private static void Run(List<Wait> list)
    {
        // A wait that begins while others end is first checked in the next frame.
        var count = list.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            var wait = list[i];
            if (!wait.TryEnd())
            {
                list[kept++] = wait;
            }
        }

        list.RemoveRange(kept, count - kept);
    }

    private sealed class Wait(Func<bool> isOver, CancellationToken stop) : TaskCompletionSource
    {
        public bool TryEnd()
        {
            if (Task.IsCompleted)
            {
                return true;
            }

            if (stop.IsCancellationRequested)
            {
                TrySetCanceled(stop);
                return true;
            }

            try
            {
                if (!isOver())
                {
                    return false;
                }
            }
            catch (Exception error)
            {
                TrySetException(error);
                return true;
            }

            TrySetResult();
            return true;
        }
    }
}
