namespace Kesh.Client.Tests.Game.Online;

/// <summary>Runs faster than the clock on the wall, and equally in all processes that know when it began.</summary>
public sealed class FastClock(double factor, long beginTicks) : TimeProvider
{
    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    private long Ticks => beginTicks + (long)((DateTime.UtcNow.Ticks - beginTicks) * factor);

    public override DateTimeOffset GetUtcNow() => new(Ticks, TimeSpan.Zero);

    public override long GetTimestamp() => Ticks - beginTicks;
}
