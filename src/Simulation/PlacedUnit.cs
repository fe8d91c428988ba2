using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>A card that a player has placed on their half of the field.</summary>
/// <param name="Coords">
/// The cell as the owner sees the field: row 0 is their back row, column 0 is on their left.
/// </param>
public readonly record struct PlacedUnit(int UniqId, int CardId, Coords Coords)
{
    public int LevelIndex { get; init; }

    public int OwnerId { get; init; }

    /// <summary>Whether the owner is the second player of their side.</summary>
    public bool IsTeammateUnit { get; init; }

    /// <summary>
    /// Whether the unit counts as placed in an earlier round. A unit from an earlier round can count as new if its
    /// owner may move it again.
    /// </summary>
    public bool IsStationary { get; init; }

    /// <summary>Index of the round in which the unit first fought.</summary>
    public int SummonRoundIndex { get; init; }
}
