/*
 * Carries a player id and a card id as two packed integers; CustomPhotonTypesProvider registers
 * the type under its event code.
 */
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that a player has placed a card from their hand.</summary>
[NetworkEvent(NetMasterEvent.BuyCardUnit)]
public sealed class BuyCardUnitData : BaseData
{
    public int PlayerId { get; set; }

    public int CardId { get; set; }

    public static BuyCardUnitData Create(int playerId, int cardId) => new() { PlayerId = playerId, CardId = cardId };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(CardId);
    }

    public override void Deserialize(NetworkReader reader)
    {
        // Reads in the order Serialize wrote: swapping these two lines would exchange player and
        // card without an error.
        PlayerId = reader.ReadPacked();
        CardId = reader.ReadPacked();
    }
}
