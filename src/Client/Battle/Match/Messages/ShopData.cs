using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>The cards offered to a player.</summary>
public sealed class ShopData : INetworkSerializable
{
    public List<ShopCard> Cards { get; } = [];

    public void Serialize(NetworkWriter writer) => writer.Write(Cards);

    public void Deserialize(NetworkReader reader) => reader.Read(Cards);
}
