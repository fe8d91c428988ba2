using Kesh.Runtime;

namespace Kesh.Core.Time;

/// <summary>
/// The time of the game server: its latest timestamp plus the real time that has passed since then. The device's clock
/// is used only until the first timestamp.
/// </summary>
public sealed class ServerTime(TimeProvider clock)
{
    /// <summary>
    /// Limit for Unix times from the server, in seconds. It is far below the last possible date, so that the clock
    /// can't run past that date.
    /// </summary>
    private const double LatestTime = 1e11;

    private long _arrived = clock.GetTimestamp();

    public DateTime LastServerTimestamp { get; private set; } = clock.GetUtcNow().UtcDateTime;

    public DateTime UtcNow => LastServerTimestamp + clock.GetElapsedTime(_arrived);

    /// <summary>Sets the time from the server. An impossible value only causes a warning.</summary>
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
