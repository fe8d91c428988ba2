namespace Kesh.Simulation.Modes;

/// <summary>What the tables of all modes say about a round.</summary>
public readonly record struct RoundRules(
    int StartSummons, int WinSummons, int DefeatSummons, float PreparationTimer, float FightTimer);
