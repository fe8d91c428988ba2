/*
 * Carries a player's id and the card that returns to their hand; RoomMessageGate drops it if the
 * sender may not speak for that player or the card id is unknown.
 */
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that a player has taken a unit back into their hand.</summary>
[NetworkEvent(NetMasterEvent.SellCardUnit)]
public sealed class SellCardUnitData : BaseData
{
    public int PlayerId { get; set; }

    public ShopCard ShopCard { get; set; } = new();

    /// <summary>
    /// Keeps a reference to the card, so changes made before Serialize are sent too.
    /// </summary>
    public static SellCardUnitData Create(int playerId, ShopCard shopCard) =>
        new() { PlayerId = playerId, ShopCard = shopCard };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        ShopCard.Serialize(writer);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        ShopCard = reader.Read<ShopCard>();
    }
}
