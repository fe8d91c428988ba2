using System.Net;
using Kesh.Net.Rooms;
using Kesh.Testing;
using LiteNetLib;

namespace Kesh.Server.Rooms;

/// <summary>A simulated network as one of its games or the server sees it.</summary>
internal sealed class LineNetwork(SimulatedLine line) : RoomNetwork
{
    public override bool HasThreads => false;

    public override TimeProvider Clock => line.Network.Clock;

    public override NetManager Create(INetEventListener listener) => line.Network.Create(listener, line);

    public override bool Start(NetManager end, IPAddress address, int port) =>
        end.StartInManualMode(IPAddress.Loopback, IPAddress.IPv6None, port);

    /// <summary>Runs the action in the network's next step.</summary>
    public override Task Run(Action action)
    {
        line.Network.Run(action);
        return Task.CompletedTask;
    }
}
