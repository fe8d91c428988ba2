using Kesh.Core.Rooms;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// The battle clock, in milliseconds. Online, it is set by the clock of the rooms' server, so that it is nearly the
/// same for all clients. It can wrap around.
/// </summary>
public sealed class BattleTimeManager(FrameClock clock, IRoomClient rooms) : ITickable
{
    private bool _online;
    private int _lastPhotonTimestamp;
    private double _lastPhotonTimestampSync;

    // Calculated in double precision, because after some hours single precision is too coarse for milliseconds.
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

    /// <summary>Continues the clock when the battle continues offline, after the client has left the room.</summary>
    /// <param name="timestamp">Time from which the clock continues, in milliseconds.</param>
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
