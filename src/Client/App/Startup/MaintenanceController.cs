using Kesh.Client.Foundation.Login;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Reloads the game when announced maintenance begins, so that the loader shows the message about it. A running battle
/// is finished first.
/// </summary>
public sealed class MaintenanceController(SessionManager sessionManager, ServerTime serverTime) : IInitializable, ITickable
{
    private bool _isWaiting;

    public void Initialize() => _isWaiting = !HasStarted();

    public void Tick()
    {
        if (_isWaiting && HasStarted())
        {
            _isWaiting = false;
            Streams.Raise(SyncEvent.AppReset, Amf.NewArray());
        }
    }

    /// <summary>Whether maintenance is running. Maintenance that was called off counts as finished.</summary>
    private bool HasStarted() => sessionManager.Session is { } session
        && session.TechWorksStarted(serverTime.UtcNow) && !session.TechWorksFinished(serverTime.UtcNow);
}
