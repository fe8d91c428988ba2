using Kesh.Core.Events;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Specifies the event that a message belongs to. The event's code also identifies the message's type on the network.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class NetworkEventAttribute : Attribute
{
    public NetworkEventAttribute(NetMasterEvent e) => Type = (byte)e;

    public NetworkEventAttribute(NetPlayerEvent e) => Type = (byte)e;

    public NetworkEventAttribute(NetGlobalEvent e) => Type = (byte)e;

    public byte Type { get; }
}
