/*
 * Tells whose turn changed, as a packed player id followed by one flag that covers both beginning
 * and end.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message saying that a player's turn in a co-op battle begins or ends.</summary>
[NetworkEvent(NetGlobalEvent.PlayerPicked)]
public sealed class PlayerPickedData : BaseData
{
    public int PlayerId { get; set; }

    public bool IsPicked { get; set; }

    /// <summary>
    /// Takes the flag from the player at this moment, so change IsPicked before the call if the
    /// message is to report the new state.
    /// </summary>
    public static PlayerPickedData Create(Player player) => new() { PlayerId = player.PlayerId, IsPicked = player.IsPicked };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.Write(IsPicked);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        IsPicked = reader.ReadBoolean();
    }
}
