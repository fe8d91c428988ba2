using System.Text.Json.Serialization;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>A seat of a battle.</summary>
public sealed class RoomPlayerInfo : INetworkSerializable
{
    /// <summary>The number of a <see cref="Simulation.Units.Team"/>.</summary>
    public int TeamId { get; set; }

    /// <summary>The seat within its team, 0 or 1.</summary>
    public int Order { get; set; }

    /// <summary>The player's id on the game server; bots have small numbers or the very last ones.</summary>
    public int UserId { get; set; }

    /// <summary>0 for a real player.</summary>
    public int BotId { get; set; }

    public int CastleLevel { get; set; }

    /// <summary>Added to the level of every card of a bot.</summary>
    public int BaseCardsLevelIndex { get; set; }

    /// <summary>Empty: he takes a name of his own.</summary>
    public string BotNick { get; set; } = "";

    /// <summary>None of bots, and where the server wasn't asked. Stays on this machine.</summary>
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
