using Kesh.Runtime;

namespace Kesh.Core.Time;

/// <summary>
/// The game server's clock: its last timestamp and the real time since that arrived, so that setting the device's
/// clock doesn't move it. Before the first timestamp it follows the device's clock.
/// </summary>
public sealed class ServerTime(TimeProvider clock)
{
    /// <summary>In seconds since 1970. No clock can go on from a time near the calendar's end.</summary>
    private const double LatestTime = 1e11;

    private long _arrived = clock.GetTimestamp();

    public DateTime LastServerTimestamp { get; private set; } = clock.GetUtcNow().UtcDateTime;

    public DateTime UtcNow => LastServerTimestamp + clock.GetElapsedTime(_arrived);

    /// <summary>What can be no time costs a log line, and the clock goes on as it was.</summary>
    public void SetServerTimestamp(double unixSeconds)
    {
        if (unixSeconds is >= 0 and < LatestTime)
        {
            SetServerTimestamp(DateTimeUtils.CreateFromUnixTime(unixSeconds));
        }
        else
        {
            Log.Warning("#esrv# The server's time is out of range");
        }
    }

    public void SetServerTimestamp(DateTime date)
    {
        LastServerTimestamp = date;
        _arrived = clock.GetTimestamp();
    }
}
