namespace Kesh.Simulation.Units;

/// <summary>
/// The latest events of a unit. They are cleared in each frame, just before the unit decides what to do.
/// </summary>
public sealed class BattleUnitTriggerData
{
    public bool IsWalkingChanged { get; internal set; }

    /// <summary>
    /// Number of figures just before the latest one died; 0 if none has died since the data was cleared.
    /// </summary>
    public int SubUnitDeathCount { get; internal set; }

    public BattleUnit? LastEnemy { get; internal set; }

    /// <summary>
    /// The state before the latest change; <see cref="BattleUnitStatesE.None"/> if the state hasn't changed since the
    /// data was cleared.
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
