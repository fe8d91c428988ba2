namespace Kesh.Simulation.Units;

/// <summary>What happened to a unit since the start of its frame; talent triggers read it.</summary>
public sealed class BattleUnitTriggerData
{
    public bool IsWalkingChanged { get; internal set; }

    /// <summary>Figures that were alive before the last one fell; 0 when none fell.</summary>
    public int SubUnitDeathCount { get; internal set; }

    public BattleUnit? LastEnemy { get; internal set; }

    /// <summary>The state that the last change left.</summary>
    public BattleUnitStatesE LastState { get; internal set; }

    internal void Clear()
    {
        IsWalkingChanged = false;
        SubUnitDeathCount = 0;
        LastEnemy = null;
        LastState = BattleUnitStatesE.None;
    }
}
