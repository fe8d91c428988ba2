using Kesh.Simulation.Numbers;

namespace Kesh.Simulation;

/// <summary>
/// Actions that are due in a later frame, such as the end of a fade. They run before the other steps of that frame.
/// </summary>
internal sealed class FightTimers(FightState fight)
{
    private readonly List<(int Frame, Action<object> Action, object Subject)> _timers = new(64);

    /// <summary>Runs an action in the given frame, or now if that frame has already come.</summary>
    public void At(int frame, Action action) => At(frame, static action => ((Action)action)(), action);

    /// <summary>
    /// Like the other overload, but passes an object to the action. One delegate can then be reused, so that frequent
    /// timers allocate no memory.
    /// </summary>
    public void At(int frame, Action<object> action, object subject)
    {
        if (frame <= fight.Frame)
        {
            action(subject);
        }
        else
        {
            _timers.Add((frame, action, subject));
        }
    }

    public void Run()
    {
        for (var i = 0; i < _timers.Count;)
        {
            var (frame, action, subject) = _timers[i];
            if (frame <= fight.Frame)
            {
                _timers.RemoveAt(i);
                action(subject);
            }
            else
            {
                i++;
            }
        }
    }

    public void AddTo(ref StateHasher hash)
    {
        foreach (var (frame, _, _) in _timers)
        {
            hash.Add(frame);
        }
    }
}
