namespace Kesh.Simulation.Units;

/// <summary>
/// Remembers which effects have disabled a unit's channels, such as walking, attacking or taking damage. A channel is
/// enabled again when no effect disables it any more.
/// </summary>
internal sealed class UnitChannels
{
    private readonly List<(BattleUnitChannelsE Channel, object Owner)> _disablers = new(4);

    /// <summary>
    /// Disables a channel on behalf of an effect, the <paramref name="owner"/>. Returns one bit for each channel that
    /// is disabled now.
    /// </summary>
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
