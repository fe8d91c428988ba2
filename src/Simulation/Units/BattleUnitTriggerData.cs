namespace Kesh.Simulation.Units;

/// <summary>What has happened to a unit in its current frame. Talent triggers read it.</summary>
public sealed class BattleUnitTriggerData
{
    public bool IsWalkingChanged { get; internal set; }

    /// <summary>Number of figures just before the latest one died; 0 if none died in this frame.</summary>
    public int SubUnitDeathCount { get; internal set; }

    public BattleUnit? LastEnemy { get; internal set; }

    /// <summary>
    /// The state before the latest change; <see cref="BattleUnitStatesE.None"/> if the state hasn't changed in this
    /// frame.
    /// </summary>
    public BattleUnitStatesE LastState { get; internal set; }

    internal void Clear()
    {
        IsWalkingChanged = false;
        SubUnitDeathCount = 0;
        LastEnemy = null;
        LastState = BattleUnitStatesE.None;
    }
}
