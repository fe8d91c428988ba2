using Kesh.Core.Rooms;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>A special cell of the battlefield and the mob on it. The cell is given as Blue sees it.</summary>
public sealed class MobData : INetworkSerializable
{
    public Coords Coords { get; set; }

    public int SpecialCellId { get; set; }

    public void Serialize(NetworkWriter writer)
    {
        writer.Write(Coords);
        writer.WritePacked(SpecialCellId);
    }

    public void Deserialize(NetworkReader reader)
    {
        Coords = reader.ReadCoords();
        SpecialCellId = reader.ReadPacked();
    }
}
