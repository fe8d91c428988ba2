using System.Text.Json.Serialization;
using Kesh.Core.Rooms;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>A placed unit. It is a value: who changes one in a list has to write it back.</summary>
public record struct SquadUnitInfo : INetworkSerializable
{
    /// <summary>That of the shop card it was bought as.</summary>
    public int UniqId { get; set; }

    public int CardUnitId { get; set; }

    public int LevelIndex { get; set; }

    public int OwnerId { get; set; }

    /// <summary>Placed in an earlier round.</summary>
    public bool IsStationary { get; set; }

    /// <summary>As the owner sees the field.</summary>
    public Coords Coords { get; set; }

    [JsonIgnore]
    public readonly int Row => Coords.Row;

    [JsonIgnore]
    public readonly int Col => Coords.Col;

    /// <summary>The unit as fights take it.</summary>
    /// <param name="summonRoundIndex">The round in whose squad its id first stood; no message carries it.</param>
    public readonly PlacedUnit ToPlacedUnit(int summonRoundIndex = 0) => new(UniqId, CardUnitId, Coords)
    {
        LevelIndex = LevelIndex, OwnerId = OwnerId, IsStationary = IsStationary, SummonRoundIndex = summonRoundIndex,
    };

    public readonly void Serialize(NetworkWriter writer)
    {
        writer.Write(Coords);
        writer.WritePacked(UniqId);
        writer.WritePacked(CardUnitId);
        writer.WritePacked(LevelIndex);
        writer.WritePacked(OwnerId);
        writer.Write(IsStationary);
    }

    public void Deserialize(NetworkReader reader)
    {
        Coords = reader.ReadCoords();
        UniqId = reader.ReadPacked();
        CardUnitId = reader.ReadPacked();
        LevelIndex = reader.ReadPacked();
        OwnerId = reader.ReadPacked();
        IsStationary = reader.ReadBoolean();
    }
}
