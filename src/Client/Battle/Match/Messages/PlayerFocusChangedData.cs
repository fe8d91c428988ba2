using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that a player has minimized the game's window or has opened it again.</summary>
[NetworkEvent(NetGlobalEvent.PlayerFocusChanged)]
public sealed class PlayerFocusChangedData : BaseData
{
    public int PlayerId { get; set; }

    public bool Focus { get; set; }

    public static PlayerFocusChangedData Create(int playerId, bool focus) => new() { PlayerId = playerId, Focus = focus };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.Write(Focus);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        Focus = reader.ReadBoolean();
    }
}
