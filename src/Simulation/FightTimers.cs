using Kesh.Simulation.Numbers;

namespace Kesh.Simulation;

/// <summary>Things that happen some frames later, such as the end of a fade. They run before the frame's own steps.</summary>
internal sealed class FightTimers(FightState fight)
{
    private readonly List<(int Frame, Action<object> Action, object Subject)> _timers = new(64);

    /// <summary>At once, when that frame has come already.</summary>
    public void At(int frame, Action action) => At(frame, static action => ((Action)action)(), action);

    /// <summary>The same for what happens often: an action that is made once takes no memory each time.</summary>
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
