using Kesh.Core.Rooms;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// The battle clock in milliseconds. Online it follows the room service, so that all clients read nearly the same; it
/// wraps as the service's own does.
/// </summary>
public sealed class BattleTimeManager(FrameClock clock, IRoomClient rooms) : ITickable
{
    private bool _online;
    private int _lastPhotonTimestamp;
    private double _lastPhotonTimestampSync;

    // Subtracted in double: seconds since a start hours ago have no milliseconds left in single precision.
    public int Timestamp =>
        unchecked(_lastPhotonTimestamp + (int)(long)((clock.RealTime - _lastPhotonTimestampSync) * 1000.0));

    public void Sync()
    {
        _online = true;
        _lastPhotonTimestamp = rooms.ServerTimestamp;
        _lastPhotonTimestampSync = clock.RealTime;
        Log.Info("#time# Battle time ONLINE synced.");
    }

    public void SyncOffline()
    {
        _online = false;
        _lastPhotonTimestamp = unchecked((int)(long)(clock.RealTime * 1000.0));
        _lastPhotonTimestampSync = clock.RealTime;
        Log.Info("#time# Battle time OFFLINE synced.");
    }

    /// <summary>The room is left, and the battle goes on without it.</summary>
    /// <param name="timestamp">Of the moment in which it was left.</param>
    public void GoOnOffline(int timestamp)
    {
        SyncOffline();
        _lastPhotonTimestamp = timestamp;
    }

    public void Reset()
    {
        _lastPhotonTimestamp = 0;
        _lastPhotonTimestampSync = 0;
    }

    public void Tick()
    {
        if (_online && _lastPhotonTimestamp == 0 && rooms.ServerTimestamp != 0)
        {
            Sync();
        }
    }
}
