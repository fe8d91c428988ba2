using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Message that a round begins for a player, with their cards. All clients receive one for each player.
/// </summary>
[NetworkEvent(NetGlobalEvent.RoundStarted)]
public sealed class PlayerStartRoundData : BaseData
{
    public int PlayerId { get; set; }

    public int RoundIndex { get; set; }

    public bool IsPicked { get; set; }

    public ShopData ShopData { get; set; } = new();

    /// <summary>
    /// Refers to the player's own list of cards, so the message contains the cards at the time when it is sent.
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
