using System.Text.Json.Serialization;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Content;
using Kesh.Core.Rooms;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// A battle's room and seats, as assigned by the server or created by the client. The room manager and the battle
/// context share one object, whose seats may change before the battle starts.
/// </summary>
public sealed partial class EsrvRoomInfo : INetworkSerializable
{
    /// <summary>Seed of the battle's random generator and of its fights. It is the same for all clients.</summary>
    public int Seed { get; set; }

    public FightMode FightMode { get; set; }

    /// <summary>Name of the room on the rooms' server.</summary>
    public string RoomId { get; set; } = "";

    /// <summary>Code of the region whose server has the room, for example <c>us</c>.</summary>
    public string Region { get; set; } = "";

    public List<RoomPlayerInfo> Players { get; init; } = [];

    /// <summary>
    /// Whether the battle continues offline in the scene that is already loaded. Not sent to other clients.
    /// </summary>
    [JsonIgnore]
    public bool IsRestart { get; set; }

    /// <summary>Number of seats for human players.</summary>
    [JsonIgnore]
    public int AlivePlayersCount => Players.Count(player => player.BotId == 0);

    public RoomPlayerInfo? FindSeat(int userId) => Players.Find(player => player.UserId == userId);

    /// <summary>
    /// Replaces the seats with those of another room. Afterwards, both rooms share the same seat objects.
    /// </summary>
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
