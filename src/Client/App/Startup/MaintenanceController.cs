using Kesh.Client.Foundation.Login;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>Starts the game anew when an announced maintenance begins: the loader then says what goes on.</summary>
public sealed class MaintenanceController(SessionManager sessionManager, ServerTime serverTime) : IInitializable, ITickable
{
    private bool _isWaiting;

    public void Initialize() => _isWaiting = !HasStarted();

    public void Tick()
    {
        if (_isWaiting && HasStarted())
        {
            _isWaiting = false;
            Streams.Raise(SyncEvent.ReloadApp);
        }
    }

    private bool HasStarted() => sessionManager.Session?.TechWorksStarted(serverTime.UtcNow) != false;
}
