/*
 * Wraps the whole room description, which serializes itself; RoomMessageGate accepts it only from
 * the master, before any player has announced themselves, and only with as many seats as the room
 * already has.
 */
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that the master has given empty seats to bots.</summary>
[NetworkEvent(NetGlobalEvent.UpdateRoomInfo)]
public sealed class UpdateRoomInfoData : BaseData
{
    public EsrvRoomInfo Info { get; set; } = new();

    public static UpdateRoomInfoData Create(EsrvRoomInfo info) => new() { Info = info };

    public override void Serialize(NetworkWriter writer)
    {
        Info.Serialize(writer);
    }

    public override void Deserialize(NetworkReader reader)
    {
        Info = reader.Read<EsrvRoomInfo>();
    }
}
