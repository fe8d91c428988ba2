namespace Kesh.Simulation.Units;

/// <summary>What has happened to a unit in its current frame. Talent triggers read it.</summary>
public sealed class BattleUnitTriggerData
{
    public bool IsWalkingChanged { get; internal set; }

    /// <summary>Number of figures before the last one died; 0 if none died.</summary>
    public int SubUnitDeathCount { get; internal set; }

    public BattleUnit? LastEnemy { get; internal set; }

    /// <summary>The state before the last change of state.</summary>
    public BattleUnitStatesE LastState { get; internal set; }

    internal void Clear()
    {
        IsWalkingChanged = false;
        SubUnitDeathCount = 0;
        LastEnemy = null;
        LastState = BattleUnitStatesE.None;
    }
}
