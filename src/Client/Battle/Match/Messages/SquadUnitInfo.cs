using System.Text.Json.Serialization;
using Kesh.Core.Rooms;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>A placed unit. It is a value type, so a changed unit must be written back into its list.</summary>
public record struct SquadUnitInfo : INetworkSerializable
{
    /// <summary>Same as the <see cref="ShopCard.UniqId"/> of the card that became the unit.</summary>
    public int UniqId { get; set; }

    public int CardUnitId { get; set; }

    public int LevelIndex { get; set; }

    public int OwnerId { get; set; }

    /// <summary>
    /// Whether the unit counts as placed in an earlier round. This can be false for an older unit if its player may
    /// move it again.
    /// </summary>
    public bool IsStationary { get; set; }

    /// <summary>Cell as the owner sees it.</summary>
    public Coords Coords { get; set; }

    [JsonIgnore]
    public readonly int Row => Coords.Row;

    [JsonIgnore]
    public readonly int Col => Coords.Col;

    /// <summary>Converts the unit into the form that the simulation uses.</summary>
    /// <param name="summonRoundIndex">
    /// Round in which the unit first fought. The message itself doesn't contain it.
    /// </param>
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
