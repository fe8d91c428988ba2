using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message with a cell that a player points out to their partner.</summary>
[NetworkEvent(NetPlayerEvent.TeammatePing)]
public sealed class PingData : BaseData
{
    public Coords Coords { get; set; }

    public static PingData Create(Coords coords) => new() { Coords = coords };

    public override void Serialize(NetworkWriter writer)
    {
        writer.Write(Coords);
    }

    public override void Deserialize(NetworkReader reader)
    {
        Coords = reader.ReadCoords();
    }
}
