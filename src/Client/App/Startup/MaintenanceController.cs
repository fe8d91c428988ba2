using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Starts the game anew when an announced maintenance begins: the loader then says what goes on. It does so as if the server
/// had asked for it, so that a battle is fought to its end first.
/// </summary>
public sealed class MaintenanceController(SessionManager sessionManager, ServerTime serverTime) : IInitializable, ITickable
{
    private bool _isWaiting;

    public void Initialize() => _isWaiting = !HasStarted();

    public void Tick()
    {
        // Behind the splash a battle may be on its way, which would count as lost.
        if (_isWaiting && HasStarted() && !ScreenType.LoadingSplashScreen.IsOpened())
        {
            _isWaiting = false;
            Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        }
    }

    /// <summary>None is announced, or it was called off: then it counts as over.</summary>
    private bool HasStarted() => sessionManager.Session is { } session
        && session.TechWorksStarted(serverTime.UtcNow) && !session.TechWorksFinished(serverTime.UtcNow);
}
