using Kesh.Client.App.Container;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.App.Startup;

/// <summary>Follows the player from home into battles and back, and shows home when it stands.</summary>
public sealed class MainController(AppContext appContext) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe(SceneEvent.BattleLoaded, () => appContext.AppPhase.Value = AppPhase.Battle),
        Streams.Subscribe(SceneEvent.BaseLoaded, () => appContext.AppPhase.Value = AppPhase.Base));

    public void Dispose() => _disposable.Dispose();
}
