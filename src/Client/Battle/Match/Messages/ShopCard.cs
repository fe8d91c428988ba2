using System.Text.Json.Serialization;
using Kesh.Core.Rooms;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>A card that a player is offered in a battle. Two cards with the same values are equal.</summary>
public sealed record ShopCard : INetworkSerializable
{
    /// <summary>Unique among the cards of a battle.</summary>
    public int UniqId { get; set; }

    public int CardId { get; set; }

    public int LevelIndex { get; set; }

    /// <summary>
    /// Cell that a tutorial battle or a developer's test fight suggests for the card, in case the player doesn't choose
    /// one. In other battles, it has no value.
    /// </summary>
    public Coords Coords { get; set; }

    [JsonIgnore]
    public int Row => Coords.Row;

    [JsonIgnore]
    public int Col => Coords.Col;

    [JsonIgnore]
    public bool HasCoordValue => Coords.HasValue;

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePacked(UniqId);
        writer.WritePacked(CardId);
        writer.WritePacked(LevelIndex);
        writer.Write(Coords);
    }

    public void Deserialize(NetworkReader reader)
    {
        UniqId = reader.ReadPacked();
        CardId = reader.ReadPacked();
        LevelIndex = reader.ReadPacked();
        Coords = reader.ReadCoords();
    }

    public override string ToString() => $"UniqId: {UniqId}, CardId: {CardId}, LevelIndex: {LevelIndex}, Coords: {Coords}";
}
