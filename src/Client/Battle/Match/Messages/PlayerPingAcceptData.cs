/*
 * Carries a single packed integer, the ping number, so that an answer can be matched to the
 * MasterPingData with the same PingId; no player id is included.
 */
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>The master's answer to a ping.</summary>
[NetworkEvent(NetPlayerEvent.PingAccept)]
public sealed class PlayerPingAcceptData : BaseData
{
    public int PingId { get; set; }

    public static PlayerPingAcceptData Create(int pingId) => new() { PingId = pingId };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PingId);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PingId = reader.ReadPacked();
    }
}
