using Kesh.Client.Battle.Match.Rooms;
using Kesh.Content.Facts;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>A room for developers, as the game server would send it: run_room_info_conf ID enters it.</summary>
public sealed class RoomInfoConfig : Fact
{
    public EsrvRoomInfo RoomInfo { get; set; } = new();
}
