/*
 * Derives the timestamp and the UTC time from one settable number, so they move together, and
 * drops each timer's callback, so a delay on this clock never elapses.
 */
namespace Kesh.Testing;

/// <summary>A clock that moves only when a test sets it. Its timers never end.</summary>
public sealed class RoomClock : TimeProvider
{
    public long Milliseconds { get; set; } = 1000;

    /// <summary>
    /// Makes one unit of the timestamp equal to one millisecond.
    /// </summary>
    public override long TimestampFrequency => 1000;

    public override long GetTimestamp() => Milliseconds;

    public override DateTimeOffset GetUtcNow() => DateTimeOffset.UnixEpoch.AddMilliseconds(Milliseconds);

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) => new Timer();

    private sealed class Timer : ITimer
    {
        public bool Change(TimeSpan dueTime, TimeSpan period) => true;

        public void Dispose()
        {
        }

        public ValueTask DisposeAsync() => default;
    }
}
