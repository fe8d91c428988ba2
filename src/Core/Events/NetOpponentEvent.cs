namespace Kesh.Core.Events;

/// <summary>
/// Messages between the master and the other clients. None exists yet. The numbers are transmitted, so they must not
/// change.
/// </summary>
[Channel(Delivery.Room)]
public enum NetOpponentEvent
{
    Undefined = 50,
}
