using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Message saying that a round begins for a player. It contains their cards and is sent to all clients.
/// </summary>
[NetworkEvent(NetGlobalEvent.RoundStarted)]
public sealed class PlayerStartRoundData : BaseData
{
    public int PlayerId { get; set; }

    public int RoundIndex { get; set; }

    public bool IsPicked { get; set; }

    public ShopData ShopData { get; set; } = new();

    /// <summary>
    /// Creates a message that refers to the player's own list of cards, so it must be sent before the list changes.
    /// </summary>
    public static PlayerStartRoundData Create(Player player, int roundIndex) => new()
    {
        PlayerId = player.PlayerId, RoundIndex = roundIndex, IsPicked = player.IsPicked, ShopData = player.ShopData,
    };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(RoundIndex);
        writer.Write(IsPicked);
        ShopData.Serialize(writer);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        RoundIndex = reader.ReadPacked();
        IsPicked = reader.ReadBoolean();
        ShopData = reader.Read<ShopData>();
    }
}
