using System.Text.Json.Serialization;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>A seat in a battle.</summary>
public sealed class RoomPlayerInfo : INetworkSerializable
{
    /// <summary>The seat's team, as a value of <see cref="Simulation.Units.Team"/>.</summary>
    public int TeamId { get; set; }

    /// <summary>Seat within the team, 0 or 1.</summary>
    public int Order { get; set; }

    /// <summary>Id that is unique within the room. For a human player, it is their id on the server.</summary>
    public int UserId { get; set; }

    /// <summary>Id of the bot that has had this seat from the start; 0 for a human player.</summary>
    public int BotId { get; set; }

    public int CastleLevel { get; set; }

    /// <summary>Number that is added to the level index of each of the bot's cards.</summary>
    public int BaseCardsLevelIndex { get; set; }

    /// <summary>Name of the bot. If it is empty, the bot gets a name later.</summary>
    public string BotNick { get; set; } = "";

    /// <summary>
    /// What the server knows about the player; null for bots, and in seats that don't come directly from the server.
    /// Not sent to other clients.
    /// </summary>
    [JsonIgnore]
    public KnownPlayer? Known { get; init; }

    public RoomPlayerInfo Clone() => (RoomPlayerInfo)MemberwiseClone();

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(TeamId);
        writer.WritePacked(Order);
        writer.WritePacked(UserId);
        writer.WritePacked(BotId);
        writer.WritePacked(CastleLevel);
        writer.WritePacked(BaseCardsLevelIndex);
        writer.Write(BotNick);
    }

    public void Deserialize(NetworkReader reader)
    {
        TeamId = reader.ReadPacked();
        Order = reader.ReadPacked();
        UserId = reader.ReadPacked();
        BotId = reader.ReadPacked();
        CastleLevel = reader.ReadPacked();
        BaseCardsLevelIndex = reader.ReadPacked();
        BotNick = reader.ReadString();
    }
}
