namespace Kesh.Core.Events;

/// <summary>Messages between master and the other clients. The numbers are codes on the wire; none is in use yet.</summary>
[Channel(Delivery.Room)]
public enum NetOpponentEvent
{
    Undefined = 50,
}
