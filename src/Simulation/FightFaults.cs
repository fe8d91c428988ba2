namespace Kesh.Simulation;

/// <summary>
/// What of the content goes wrong in this fight. Each is said once: a talent, buff or bullet that threw is off for the rest
/// of the fight, on every machine the same, and costs nobody else anything.
/// </summary>
internal sealed class FightFaults(FightState fight)
{
    private readonly HashSet<object> _off = [];
    private bool _isEndlessSaid;

    public bool IsOff(object def) => _off.Count > 0 && _off.Contains(def);

    public void SwitchOff(object def, Exception error)
    {
        if (_off.Add(def))
        {
            fight.Events.Log(FightLogLevel.Error, $"Frame {fight.Frame}: \"{def}\" is off from here on: {error}");
        }
    }

    /// <summary>
    /// Buffs, talents or units bring each other without end, so this one was dropped. Said once a fight: thousands may be.
    /// </summary>
    public void DropEndless(object def)
    {
        if (!_isEndlessSaid)
        {
            _isEndlessSaid = true;
            fight.Events.Log(FightLogLevel.Error, $"Frame {fight.Frame}: \"{def}\" comes without end; what is over is dropped");
        }
    }
}
