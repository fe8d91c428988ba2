using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Cards that a player is offered in a round.</summary>
public sealed class ShopData : INetworkSerializable
{
    public List<ShopCard> Cards { get; } = [];

    public void Serialize(NetworkWriter writer) => writer.Write(Cards);

    public void Deserialize(NetworkReader reader) => reader.Read(Cards);
}
