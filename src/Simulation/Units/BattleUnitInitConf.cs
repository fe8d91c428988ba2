namespace Kesh.Simulation.Units;

/// <summary>The values that the constructor of a unit needs besides its card.</summary>
internal readonly record struct BattleUnitInitConf(int UniqId, Team Team, UnitSource Source)
{
    public int OwnerId { get; init; }

    public int LevelIndex { get; init; }

    public int SummonRoundIndex { get; init; }

    public int SpecialCellId { get; init; }

    public int BuffCount { get; init; }

    public int OwnBuffCount { get; init; }

    public float BuffFactor { get; init; }

    public int Generation { get; init; }

    public bool IsStationary { get; init; }

    public bool IsSelfPlayerUnit { get; init; }
}
