namespace Kesh.Core.Events;

/// <summary>How events of a channel reach their subscribers.</summary>
public enum Delivery
{
    /// <summary>Events are delivered before the call that raises them returns.</summary>
    Direct,

    /// <summary>Events are queued and delivered later, in this frame or one of the next.</summary>
    Queued,

    /// <summary>Events are sent through the room and queued by each client that receives them.</summary>
    Room,

    /// <summary>
    /// Like <see cref="Room"/>, but the events are sent by <see cref="Rooms.NetworkUtils"/> instead of
    /// <see cref="Streams"/>.
    /// </summary>
    Received,
}

/// <summary>
/// Makes an enumeration a channel of <see cref="Streams"/>. The enumeration's first member stands for "no event".
/// </summary>
[AttributeUsage(AttributeTargets.Enum)]
public sealed class ChannelAttribute(Delivery delivery) : Attribute
{
    public Delivery Delivery => delivery;

    /// <summary>Whether events can have a second payload.</summary>
    public bool TwoPayloads { get; init; }

    /// <summary>Whether all events have a payload.</summary>
    public bool PayloadOnly { get; init; }
}
