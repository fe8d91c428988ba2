namespace Kesh.Simulation.Units;

/// <summary>Abilities of a unit that effects switch off. One is back when its last disabler has gone.</summary>
internal sealed class UnitChannels
{
    private readonly List<(BattleUnitChannelsE Channel, object Owner)> _disablers = [];
    private uint _disabled;

    public uint Disabled => _disabled;

    public bool Allows(BattleUnitChannelsE channel) => (_disabled & (1u << (int)channel)) == 0;

    public void Disable(BattleUnitChannelsE channel, object owner)
    {
        if (Find(channel, owner) < 0)
        {
            _disablers.Add((channel, owner));
            _disabled |= 1u << (int)channel;
        }
    }

    public void Enable(BattleUnitChannelsE channel, object owner)
    {
        var at = Find(channel, owner);
        if (at < 0)
        {
            return;
        }

        _disablers.RemoveAt(at);
        foreach (var disabler in _disablers)
        {
            if (disabler.Channel == channel)
            {
                return;
            }
        }

        _disabled &= ~(1u << (int)channel);
    }

    private int Find(BattleUnitChannelsE channel, object owner)
    {
        for (var i = 0; i < _disablers.Count; i++)
        {
            if (_disablers[i].Channel == channel && ReferenceEquals(_disablers[i].Owner, owner))
            {
                return i;
            }
        }

        return -1;
    }
}
