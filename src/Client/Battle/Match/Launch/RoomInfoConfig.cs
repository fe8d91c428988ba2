using Kesh.Client.Battle.Match.Rooms;
using Kesh.Content.Facts;

namespace Kesh.Client.Battle.Match.Launch;

/// <summary>
/// A room for developers, as the server would send it. The command <c>run_room_info_conf ID</c> enters it.
/// </summary>
public sealed class RoomInfoConfig : Fact
{
    public EsrvRoomInfo RoomInfo { get; set; } = new();
}
