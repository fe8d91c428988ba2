using System.Collections.Concurrent;

namespace Kesh.Desktop.Tests.Notices;

/// <summary>A clock whose timers only run when a test asks for it.</summary>
internal sealed class TimersOnCall : TimeProvider
{
    private readonly ConcurrentQueue<Action> _timers = [];

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        _timers.Enqueue(() => callback(state));
        return new Silent();
    }

    /// <summary>Lets the time of all current waits run out until the task has ended.</summary>
    public async Task RunOut(Task waiting)
    {
        while (!waiting.IsCompleted)
        {
            while (_timers.TryDequeue(out var timer))
            {
                timer();
            }

            await Task.Yield();
        }
    }

    private sealed class Silent : ITimer
    {
        public bool Change(TimeSpan dueTime, TimeSpan period) => true;

        public void Dispose()
        {
        }

        public ValueTask DisposeAsync() => default;
    }
}
