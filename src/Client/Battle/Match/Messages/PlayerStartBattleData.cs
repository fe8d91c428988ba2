/*
 * Carries what one player needs at the start of a battle: Create gathers it, Serialize writes it
 * and Deserialize reads it back. The stream holds bare values without names, so both methods must
 * handle the same fields in the same order. RoomMessageGate accepts the message only from the
 * master, and only if the mobs stand on different cells inside the field.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Message telling one player that the battle begins. It contains their deck, a summary of their opponents and the
/// mobs.
/// </summary>
[NetworkEvent(NetPlayerEvent.BattleStarted)]
public sealed class PlayerStartBattleData : BaseData
{
    public int Id { get; set; }

    public int OpponentFightCount { get; set; }

    public int OpponentWinCount { get; set; }

    public List<int> CardIds { get; init; } = [];

    public List<MobData> Mobs { get; init; } = [];

    public string OpponentNick { get; set; } = "";

    public int CastleLevel { get; set; }

    /// <summary>
    /// Copies the card ids and the mob list, so cards or mobs added afterwards don't get into the
    /// message.
    /// </summary>
    public static PlayerStartBattleData Create(Player player, OpponentInfo opponent, IEnumerable<MobData> mobs) => new()
    {
        Id = player.PlayerId, CardIds = [.. player.Deck.Select(card => card.CardId)], CastleLevel = player.CastleLevel,
        OpponentNick = opponent.Nick, OpponentFightCount = opponent.FightsCount, OpponentWinCount = opponent.WinsCount,
        Mobs = [.. mobs],
    };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(Id);
        writer.WritePacked(OpponentFightCount);
        writer.WritePacked(OpponentWinCount);
        writer.Write(CardIds, static (to, id) => to.WritePacked(id));
        writer.Write(Mobs);
        // A null or empty nick goes out as "unknown", while the sender's own property keeps its
        // value.
        writer.Write(string.IsNullOrEmpty(OpponentNick) ? "unknown" : OpponentNick);
        writer.WritePacked(CastleLevel);
    }

    public override void Deserialize(NetworkReader reader)
    {
        Id = reader.ReadPacked();
        OpponentFightCount = reader.ReadPacked();
        OpponentWinCount = reader.ReadPacked();
        reader.Read(CardIds, static from => from.ReadPacked());
        reader.Read(Mobs);
        OpponentNick = reader.ReadString();
        CastleLevel = reader.ReadPacked();
    }
}
