namespace Kesh.Core.Events;

/// <summary>How a channel's raises reach its subscribers.</summary>
public enum Delivery
{
    /// <summary>Before the raise returns.</summary>
    Direct,

    /// <summary>In one of the next frames, by the pump.</summary>
    Queued,

    /// <summary>Through the room service to its clients, and from there through the pump.</summary>
    Room,

    /// <summary>Only received from the room: its messages are sent by others.</summary>
    Received,
}

/// <summary>
/// Makes an enumeration a channel of <see cref="Streams"/>. Its first member stands for "no event yet".
/// </summary>
[AttributeUsage(AttributeTargets.Enum)]
public sealed class ChannelAttribute(Delivery delivery) : Attribute
{
    public Delivery Delivery => delivery;

    /// <summary>Events may carry a second payload.</summary>
    public bool TwoPayloads { get; init; }

    /// <summary>Events are never raised bare.</summary>
    public bool PayloadOnly { get; init; }
}
