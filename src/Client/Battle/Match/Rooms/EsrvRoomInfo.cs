using System.Text.Json.Serialization;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// A battle as the game server assigned it, or as the client made it up. Room manager and battle context hold the same
/// object, whose seats may change before the battle starts.
/// </summary>
public sealed partial class EsrvRoomInfo : INetworkSerializable
{
    /// <summary>Of the generator that all clients share.</summary>
    public int Seed { get; set; }

    public FightMode FightMode { get; set; }

    /// <summary>The room's name on the room service.</summary>
    public string RoomId { get; set; } = "";

    /// <summary>Where the room is.</summary>
    public string Region { get; set; } = "";

    [JsonObjectCreationHandling(JsonObjectCreationHandling.Populate)]
    public List<RoomPlayerInfo> Players { get; } = [];

    /// <summary>An offline battle goes on in the scene that is loaded. Stays on this machine.</summary>
    [JsonIgnore]
    public bool IsRestart { get; set; }

    /// <summary>Seats of real players.</summary>
    [JsonIgnore]
    public int AlivePlayersCount => Players.Count(player => player.BotId == 0);

    public RoomPlayerInfo? FindSeat(int userId) => Players.Find(player => player.UserId == userId);

    /// <summary>Takes over the seats themselves, not copies.</summary>
    public void FillPlayers(EsrvRoomInfo other)
    {
        RoomPlayerInfo[] seats = [.. other.Players];
        Players.Clear();
        Players.AddRange(seats);
    }

    public EsrvRoomInfo Clone()
    {
        var copy = new EsrvRoomInfo { Seed = Seed, FightMode = FightMode, RoomId = RoomId, Region = Region };
        copy.Players.AddRange(Players.Select(player => player.Clone()));
        return copy;
    }

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(Seed);
        writer.WritePacked((int)FightMode);
        writer.Write(RoomId);
        writer.Write(Region);
        writer.Write(Players);
    }

    public void Deserialize(NetworkReader reader)
    {
        Seed = reader.ReadPacked();
        FightMode = (FightMode)reader.ReadPacked();
        RoomId = reader.ReadString();
        Region = reader.ReadString();
        reader.Read(Players);
    }
}
