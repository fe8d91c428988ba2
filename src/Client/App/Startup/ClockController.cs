using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Starts the game anew when the server's clock goes back, as when the device's own was ahead and is set right: all that
/// waits for a time has reckoned with the wrong one. A battle is fought to its end first.
/// </summary>
public sealed class ClockController(ServerTime serverTime) : ITickable
{
    /// <summary>Messages take their time, and clocks are put right by a little all day.</summary>
    private static readonly TimeSpan Tolerance = TimeSpan.FromMinutes(1);

    private DateTime _latest;
    private bool _isAsked;
    private bool _isAnswered;

    public void Tick()
    {
        var now = serverTime.UtcNow;
        if (_latest - now <= Tolerance)
        {
            _latest = now > _latest ? now : _latest;
            _isAsked = false;
        }
        else if (!_isAsked)
        {
            // Perhaps only a message was long on its way.
            (_isAsked, _isAnswered) = (true, false);
            new FastPingCommand { OnSuccess = _ => _isAnswered = true }.Send();
        }
        else if (_isAnswered && !ScreenType.LoadingSplashScreen.IsOpened())
        {
            // Behind the splash a battle may be on its way, which would count as lost.
            _latest = now;
            Log.Info("#app# The clock was ahead: the game begins anew");
            Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        }
    }
}
