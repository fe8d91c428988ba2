namespace Kesh.Simulation.Units;

/// <summary>Who switched a unit's abilities off. One is back when its last disabler has gone.</summary>
internal sealed class UnitChannels
{
    private readonly List<(BattleUnitChannelsE Channel, object Owner)> _disablers = new(4);

    /// <summary>The result has a bit for each channel that is off now.</summary>
    public uint Disable(BattleUnitChannelsE channel, object owner)
    {
        if (!_disablers.Contains((channel, owner)))
        {
            _disablers.Add((channel, owner));
        }

        return GetDisabled();
    }

    public uint Enable(BattleUnitChannelsE channel, object owner)
    {
        _disablers.Remove((channel, owner));
        return GetDisabled();
    }

    private uint GetDisabled()
    {
        var disabled = 0u;
        foreach (var (channel, _) in _disablers)
        {
            disabled |= 1u << (int)channel;
        }

        return disabled;
    }
}
