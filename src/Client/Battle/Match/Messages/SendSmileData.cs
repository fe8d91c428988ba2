/*
 * Carries two numbers, the player and the emoji, written and read in the same order;
 * RoomMessageGate drops the message if the sender may not speak for the player or storage has no
 * such emoji.
 */
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that a player shows an emoji.</summary>
[NetworkEvent(NetGlobalEvent.SendSmile)]
public sealed class SendSmileData : BaseData
{
    public int PlayerId { get; set; }

    public int EmojiId { get; set; }

    public static SendSmileData Create(int playerId, int emojiId) => new() { PlayerId = playerId, EmojiId = emojiId };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(EmojiId);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        EmojiId = reader.ReadPacked();
    }
}
