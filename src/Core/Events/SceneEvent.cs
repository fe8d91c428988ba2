namespace Kesh.Core.Events;

/// <summary>Raised when a scene has been loaded.</summary>
[Channel(Delivery.Queued)]
public enum SceneEvent
{
    Undefined,
    BaseLoaded,
    BattleLoaded,
}
