using Kesh.Simulation.Numbers;

namespace Kesh.Simulation;

/// <summary>
/// Actions that are due in a later frame, such as the end of a fade. They run before the other steps of that frame.
/// </summary>
internal sealed class FightTimers(FightState fight)
{
    private readonly List<(int Frame, Action Action)> _timers = new(64);

    /// <summary>Runs an action in the given frame, or now if that frame has already come.</summary>
    public void At(int frame, Action action)
    {
        if (frame <= fight.Frame)
        {
            action();
        }
        else
        {
            _timers.Add((frame, action));
        }
    }

    public void Run()
    {
        for (var i = 0; i < _timers.Count;)
        {
            var (frame, action) = _timers[i];
            if (frame <= fight.Frame)
            {
                _timers.RemoveAt(i);
                action();
            }
            else
            {
                i++;
            }
        }
    }

    public void AddTo(ref StateHasher hash)
    {
        foreach (var (frame, _) in _timers)
        {
            hash.Add(frame);
        }
    }
}
