namespace Kesh.Core.Events;

/// <summary>Raised when a scene's controller is ready.</summary>
[Channel(Delivery.Queued)]
public enum SceneEvent
{
    Undefined,
    BaseLoaded,
    BattleLoaded,
}
