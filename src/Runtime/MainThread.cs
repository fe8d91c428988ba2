using System.Collections.Concurrent;

namespace Kesh.Runtime;

/// <summary>
/// Brings results from worker threads to the thread that owns the game's state. If code on that thread awaits a task,
/// it also continues there.
/// </summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Call, object? State)> _queue = new();
    private volatile int _thread = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _thread;

    /// <summary>Runs the action on the main thread in one of its next frames. Can be called from any thread.</summary>
    public void Post(Action action) => _queue.Enqueue((static state => ((Action)state!)(), action));

    /// <summary>Runs the action at once if this is the main thread; otherwise in one of its next frames.</summary>
    public void InvokeAsync(Action action)
    {
        if (IsCurrent)
        {
            action();
        }
        else
        {
            Post(action);
        }
    }

    /// <summary>Runs the function on the main thread and returns its result to a worker that awaits it.</summary>
    public Task<T> Invoke<T>(Func<T> function)
    {
        var result = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        InvokeAsync(() =>
        {
            try
            {
                result.SetResult(function());
            }
            catch (Exception error)
            {
                result.SetException(error);
            }
        });
        return result.Task;
    }

    /// <summary>Makes the calling thread the main thread.</summary>
    internal void MoveHere() => _thread = Environment.CurrentManagedThreadId;

    public override void Post(SendOrPostCallback d, object? state) => _queue.Enqueue((d, state));

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (!IsCurrent)
        {
            throw new NotSupportedException("Workers hand results over with Post; they never wait for a frame.");
        }

        d(state);
    }

    public override SynchronizationContext CreateCopy() => this;

    /// <summary>
    /// Runs everything that was queued before this call. If an item fails, the error is logged and the others still
    /// run.
    /// </summary>
    public void Drain()
    {
        for (var left = _queue.Count; left > 0 && _queue.TryDequeue(out var item); left--)
        {
            try
            {
                item.Call(item.State);
            }
            catch (Exception error)
            {
                Log.Error("#app# An action handed to the main thread failed", error);
            }
        }
    }
}
