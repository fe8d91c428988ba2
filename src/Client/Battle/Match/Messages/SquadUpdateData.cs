using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Message with all units that a player has placed. Cells are given as this player sees them.</summary>
[NetworkEvent(NetGlobalEvent.SquadUpdate)]
public sealed class SquadUpdateData : BaseData
{
    public int PlayerId { get; set; }

    /// <summary>Number of cards that the player may still place.</summary>
    public int Summons { get; set; }

    public List<SquadUnitInfo> Squad { get; init; } = [];

    public static SquadUpdateData Create(int playerId, int summons, IEnumerable<SquadUnitInfo> squad) =>
        new() { PlayerId = playerId, Summons = summons, Squad = [.. squad] };

    public override void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(PlayerId);
        writer.WritePacked(Summons);
        writer.Write(Squad);
    }

    public override void Deserialize(NetworkReader reader)
    {
        PlayerId = reader.ReadPacked();
        Summons = reader.ReadPacked();
        reader.Read(Squad);
    }
}
