namespace Kesh.Core.Events;

/// <summary>
/// Messages between the master and the other clients. There are no such messages yet. Each would be transmitted as its
/// numeric value, so these values must not change.
/// </summary>
[Channel(Delivery.Room)]
public enum NetOpponentEvent
{
    Undefined = 50,
}
