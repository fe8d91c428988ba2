/*
 * Carries three numbers over the network without names or tags, so both methods must keep the same
 * order: id, level, count. CardInfo puts its count before its level, so the two layouts aren't
 * interchangeable.
 */
using Kesh.Core.Rooms;

namespace Kesh.Client.User;

/// <summary>A card in the deck of a battle's participant.</summary>
public sealed class CardLevelInfo : INetworkSerializable
{
    public int Id { get; set; }

    public int LevelIndex { get; set; }

    public int Count { get; set; }

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePackedUInt32((uint)Id);
        writer.WritePackedUInt32((uint)LevelIndex);
        writer.WritePackedUInt32((uint)Count);
    }

    public void Deserialize(NetworkReader reader)
    {
        Id = (int)reader.ReadPackedUInt32();
        LevelIndex = (int)reader.ReadPackedUInt32();
        Count = (int)reader.ReadPackedUInt32();
    }
}
