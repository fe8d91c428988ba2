namespace Kesh.Core.Events;

/// <summary>How events of a channel reach their subscribers.</summary>
public enum Delivery
{
    /// <summary>Delivered before the call that raises them returns.</summary>
    Direct,

    /// <summary>Queued, and delivered in one of the next frames.</summary>
    Queued,

    /// <summary>Sent through the room to its clients, where they are queued.</summary>
    Room,

    /// <summary>Only received from the room. Other code sends them.</summary>
    Received,
}

/// <summary>
/// Makes an enumeration a channel of <see cref="Streams"/>. Its first member means that there was no event yet.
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
