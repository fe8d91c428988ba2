namespace Kesh.Client.App.Unwatched;

/// <summary>The time of day for client and server alike; it goes on only when it is told to.</summary>
public sealed class SimulatedClock : TimeProvider
{
    private long _ticks = new DateTime(2026, 6, 1, 12, 0, 0, DateTimeKind.Utc).Ticks;

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>By how much the device shows another time than it is.</summary>
    public TimeSpan Ahead { get; set; }

    public override DateTimeOffset GetUtcNow() => new(Volatile.Read(ref _ticks) + Ahead.Ticks, TimeSpan.Zero);

    public override long GetTimestamp() => Volatile.Read(ref _ticks);

    public void Advance(double seconds) => Interlocked.Add(ref _ticks, (long)(seconds * TimeSpan.TicksPerSecond));
}
