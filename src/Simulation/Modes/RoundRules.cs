namespace Kesh.Simulation.Modes;

/// <summary>Values of a round that all modes have in their tables.</summary>
public readonly record struct RoundRules(
    int StartSummons, int WinSummons, int DefeatSummons, float PreparationTimer, float FightTimer);
