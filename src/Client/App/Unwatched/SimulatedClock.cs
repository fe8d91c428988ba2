namespace Kesh.Client.App.Unwatched;

/// <summary>A clock for client and server that doesn't move by itself: tests and simulations advance it.</summary>
public sealed class SimulatedClock : TimeProvider
{
    private long _ticks = new DateTime(2026, 6, 1, 12, 0, 0, DateTimeKind.Utc).Ticks;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>How far the device's clock is ahead of the real time.</summary>
    public TimeSpan Ahead { get; set; }

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref _ticks) + Ahead.Ticks, TimeSpan.Zero);

    public override long GetTimestamp() => Volatile.Read(ref _ticks);

    public void Advance(double seconds) => Interlocked.Add(ref _ticks, (long)(seconds * TimeSpan.TicksPerSecond));
}
