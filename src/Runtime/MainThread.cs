using System.Collections.Concurrent;

namespace Kesh.Runtime;

/// <summary>
/// The one way from workers to the thread that owns the game's state. Awaited work comes back through it too.
/// </summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly ConcurrentQueue<(SendOrPostCallback Call, object? State)> _queue = new();
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _thread;

    /// <summary>Runs the action on the main thread in one of its next frames. Callable from any thread.</summary>
    public void Post(Action action) => _queue.Enqueue((static state => ((Action)state!)(), action));

    /// <summary>Runs the action at once if this is the main thread, else in one of its next frames.</summary>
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

    /// <summary>For workers that need something of the main thread: they await the result.</summary>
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

    /// <summary>Runs what was queued before this call. An error of one item is logged and the others still run.</summary>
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
