namespace Kesh.Simulation;

/// <summary>
/// Switches faulty content off for the rest of the fight. A talent, buff or bullet that threw an exception isn't cast,
/// applied or fired any more, on every machine alike, and its error is logged once.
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
    /// Called when a buff, talent or spawned unit was dropped because it seems to be part of an endless chain. Only the
    /// first case in a fight is logged, because there can be thousands.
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
