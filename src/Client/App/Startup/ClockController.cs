using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Reloads the game if the server's time jumps back, because countdowns and similar waits were calculated with the
/// wrong time. If the server runs on this device, this happens when the device's clock was ahead and is corrected. A
/// running battle is finished first.
/// </summary>
public sealed class ClockController(ServerTime serverTime) : ITickable
{
    /// <summary>
    /// Jumps up to this length are ignored. They are normal, because messages take time and clocks are often corrected
    /// a little.
    /// </summary>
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
            // Perhaps the time hasn't jumped back, and a message was just late. Ask the server for its time to make
            // sure.
            (_isAsked, _isAnswered) = (true, false);
            new FastPingCommand { OnSuccess = _ => _isAnswered = true }.Send();
        }
        else if (_isAnswered && !ScreenType.LoadingSplashScreen.IsOpened())
        {
            // Reload only now that the splash screen is closed. While it is open, a battle may be loading behind it,
            // and a reload would cancel that battle.
            _latest = now;
            Log.Info("#app# The clock was ahead: the game begins anew");
            Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        }
    }
}
