namespace Kesh.Core.Time;

/// <summary>
/// The game server's clock: its last timestamp and the real time since that arrived, so that setting the device's
/// clock doesn't move it. Before the first timestamp it follows the device's clock.
/// </summary>
public sealed class ServerTime(TimeProvider clock)
{
    private long _arrived = clock.GetTimestamp();

    public DateTime LastServerTimestamp { get; private set; } = clock.GetUtcNow().UtcDateTime;

    public DateTime UtcNow => LastServerTimestamp + clock.GetElapsedTime(_arrived);

    public void SetServerTimestamp(DateTime date)
    {
        LastServerTimestamp = date;
        _arrived = clock.GetTimestamp();
    }
}
