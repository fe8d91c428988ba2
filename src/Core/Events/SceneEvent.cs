namespace Kesh.Core.Events;

/// <summary>A scene's controller stands.</summary>
[Channel(Delivery.Queued)]
public enum SceneEvent
{
    Undefined,
    BaseLoaded,
    BattleLoaded,
}
