using Kesh.Client.Foundation;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Asks the server for its time if the game's own time may be wrong: after the computer has slept, or if somebody has
/// changed its clock. If the server's time has jumped back, it reloads the game.
/// </summary>
public sealed class ClockController(ServerTime serverTime, TimeProvider clock, AppContext appContext) : ITickable
{
    /// <summary>
    /// Jumps up to this length are ignored. They are normal, because messages take time and clocks are often corrected
    /// a little.
    /// </summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromMinutes(1);

    private TimeSpan _lead = GetLead(clock);
    private DateTime _latest;
    private bool _isAsked;
    private bool _isAnswered;

    public void Tick()
    {
        CatchUp();
        FallBack();
    }

    /// <summary>
    /// How far the device's date is ahead of its monotonic clock. This grows when the computer sleeps, because the
    /// monotonic clock stands still on many systems.
    /// </summary>
    private static TimeSpan GetLead(TimeProvider clock) => TimeSpan.FromTicks(clock.GetUtcNow().UtcTicks) - clock.GetElapsedTime(0);

    /// <summary>
    /// Asks the server for its time after a sleep. During a battle this waits, because a message about a lost
    /// connection would cover a battle that doesn't need the server until its end.
    /// </summary>
    private void CatchUp()
    {
        var lead = GetLead(clock);
        if ((lead - _lead).Duration() > Tolerance && appContext.AppPhase.Value != AppPhase.Battle)
        {
            _lead = lead;
            new FastPingCommand().Send();
        }
    }

    /// <summary>
    /// Reloads the game if the server's time has jumped back, because countdowns and similar waits were calculated with
    /// the wrong time. If the server runs on this device, this happens when the device's clock was ahead and is
    /// corrected. A running battle is finished first.
    /// </summary>
    private void FallBack()
    {
        var now = serverTime.UtcNow;
        if (_latest - now <= Tolerance)
        {
            _latest = now > _latest ? now : _latest;
            _isAsked = false;
        }
        else if (!_isAsked)
        {
            // Perhaps the time hasn't jumped back, and a message was just late. Ask the server for its time to make
            // sure.
            (_isAsked, _isAnswered) = (true, false);
            new FastPingCommand { OnSuccess = _ => _isAnswered = true }.Send();
        }
        else if (_isAnswered)
        {
            _latest = now;
            Log.Info("#app# The clock was ahead: the game begins anew");
            Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        }
    }
}
