/*
 * Holds a player's id and a ping number as two packed integers; PlayerPingAcceptData, the answer,
 * has only the ping number.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message that asks the master whether it is still there.</summary>
[NetworkEvent(NetMasterEvent.MasterPing)]
public sealed class MasterPingData : BaseData
{
    public int PlayerId { get; set; }

    public int PingId { get; set; }

    /// <summary>
    /// Copies just the id out of the player, so the message keeps no reference to the Player
    /// object.
    /// </summary>
    public static MasterPingData Create(Player player, int pingId) => new() { PlayerId = player.PlayerId, PingId = pingId };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(PingId);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        PingId = reader.ReadPacked();
    }
}
