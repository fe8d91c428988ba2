using System.Net;
using LiteNetLib;

namespace Kesh.Net.Rooms;

/// <summary>
/// The network between games and the rooms' server. It runs on threads of its own, but tests can replace it with one
/// that they simulate.
/// </summary>
public class RoomNetwork
{
    public static RoomNetwork Real { get; } = new();

    /// <summary>Whether the network runs on threads of its own.</summary>
    public virtual bool HasThreads => true;

    /// <summary>Clock for time-outs of the connections. Battles may follow another one.</summary>
    public virtual TimeProvider Clock => TimeProvider.System;

    /// <summary>Creates one end of the network, which isn't open yet.</summary>
    public virtual NetManager Create(INetEventListener listener) => new(listener) { IPv6Enabled = false };

    /// <summary>Opens a port, only for IPv4. Returns false if that isn't possible.</summary>
    /// <param name="port">0 for any free port.</param>
    public virtual bool Start(NetManager end, IPAddress address, int port) => end.Start(address, IPAddress.IPv6None, port);

    /// <summary>Runs an action that may take long, such as looking up an address.</summary>
    public virtual Task Run(Action action) => Task.Run(action);
}
