using Kesh.Client.Battle.Match.Rooms;
using Kesh.Content.Facts;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>
/// Description of a room on the rooms' server, for developers. The command <c>run_room_info_conf ID</c> enters the
/// room.
/// </summary>
public sealed class RoomInfoConfig : Fact
{
    public EsrvRoomInfo RoomInfo { get; set; } = new();
}
