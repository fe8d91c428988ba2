using Kesh.Simulation.Field;

namespace Kesh.Simulation;

/// <summary>A card on its owner's half.</summary>
/// <param name="UniqId">The unit's id in the battle.</param>
/// <param name="CardId">Its card.</param>
/// <param name="Coords">Its cell as its owner sees it: row 0 is the back row, column 0 at his left.</param>
public readonly record struct PlacedUnit(int UniqId, int CardId, Coords Coords)
{
    public int LevelIndex { get; init; }

    public int OwnerId { get; init; }

    /// <summary>Whether the owner is the second player of his side.</summary>
    public bool IsTeammateUnit { get; init; }

    /// <summary>Placed in an earlier round.</summary>
    public bool IsStationary { get; init; }

    /// <summary>The round in which it was placed first.</summary>
    public int SummonRoundIndex { get; init; }
}
