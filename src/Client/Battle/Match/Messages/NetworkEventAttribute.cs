using Kesh.Core.Events;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>The event that a record travels with. Its code is also the record's own on the wire.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class NetworkEventAttribute : Attribute
{
    public NetworkEventAttribute(NetMasterEvent e) => Type = (byte)e;

    public NetworkEventAttribute(NetPlayerEvent e) => Type = (byte)e;

    public NetworkEventAttribute(NetGlobalEvent e) => Type = (byte)e;

    public byte Type { get; }
}
