using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.StateMachines;

/// <summary>Runs a state machine. Its clips animate the component's node and the nodes below it.</summary>
public sealed class Animator : Component, IUpdated
{
    private readonly StateMachine _machine;
    private readonly float[] _values;
    private readonly BoundClip?[] _clips;
    private StateMachine.State? _state;
    private float _time;
    private float _eventsSentUntil;

    public Animator(StateMachine machine)
    {
        _machine = machine;
        _values = [.. machine.Values.Values.Select(v => v.Start)];
        _clips = new BoundClip?[machine.States.Count];
    }

    /// <summary>Name of the current state; empty until a state starts.</summary>
    public string State => _state?.Name ?? "";

    public float Speed { get; set; } = 1f;

    /// <summary>The clips of all states. Each has the name of its state.</summary>
    public IEnumerable<Clip> Clips => _machine.States.Select(s => s.Clip);

    public bool HasClip(string name) => _machine.Find(name) != null;

    /// <summary>Returns the length of a state's clip in seconds, or 0 if there is no such state.</summary>
    public float GetClipLength(string name) => _machine.Find(name)?.Clip.Length ?? 0f;

    public bool GetBool(string name) => GetFloat(name) != 0f;

    public void SetBool(string name, bool value) => SetFloat(name, value ? 1f : 0f);

    public void SetInteger(string name, int value) => SetFloat(name, value);

    public float GetFloat(string name) => _machine.Values.TryGetValue(name, out var slot) ? _values[slot.Index] : 0f;

    public void SetFloat(string name, float value)
    {
        if (_machine.Values.TryGetValue(name, out var slot))
        {
            _values[slot.Index] = value;
        }
        else
        {
            Log.Warning($"#app# The animator of {Node} has no value \"{name}\"");
        }
    }

    /// <summary>
    /// Sets a trigger, which stays set until a transition uses it. If the state machine has no such trigger but a state
    /// with this name, the animator changes to that state at once.
    /// </summary>
    public void SetTrigger(string name)
    {
        if (!_machine.Values.ContainsKey(name) && _machine.Find(name) != null)
        {
            Play(name);
        }
        else
        {
            SetFloat(name, 1f);
        }
    }

    public void ResetTrigger(string name) => SetFloat(name, 0f);

    /// <summary>Changes to a state at once.</summary>
    /// <param name="normalisedTime">
    /// Where in the clip to start: 0 is its beginning and 1 its end. Earlier events of the clip aren't sent.
    /// </param>
    public void Play(string state, float normalisedTime = 0f)
    {
        if (_machine.Find(state) is not { } found)
        {
            Log.Warning($"#app# The animator of {Node} has no state \"{state}\"");
            return;
        }

        Enter(found, found.Clip.Length * normalisedTime);
    }

    /// <summary>
    /// Advances the animation by the given number of seconds, and then changes to another state if the conditions for
    /// it hold. Works even while the component is disabled.
    /// </summary>
    public void Evaluate(float seconds)
    {
        if (_state == null)
        {
            Enter(_machine.States[0], 0f);
        }

        _time += seconds * Speed * _state!.Speed;
        Show();
        Follow();
    }

    public void Update() => Evaluate(Stage.Loop.Clock.Delta);

    protected override void OnEnable() => Evaluate(0f);

    private void Enter(StateMachine.State state, float time)
    {
        _state = state;
        _time = time;

        // Send events from slightly before this time on, so that an event exactly at the start isn't left out.
        _eventsSentUntil = time - 1e-5f;
    }

    private void Show()
    {
        var state = _state!;
        var clip = _clips[state.Index] ??= new BoundClip(state.Clip, Node);
        var length = state.Clip.Length;
        var isLooping = state.Clip.IsLoop && length > 0f;
        clip.Sample(isLooping ? _time % length : _time);
        var until = _time;
        if (isLooping && _time >= length)
        {
            until = length;
        }

        TellEvents(state, until);
        if (isLooping && _time >= length && _state == state)
        {
            _time %= length;
            _eventsSentUntil = -1f;
            TellEvents(state, _time);
        }
    }

    private void TellEvents(StateMachine.State state, float until)
    {
        var from = _eventsSentUntil;
        _eventsSentUntil = until;
        var events = state.Clip.Events;
        for (var i = 0; i < events.Count; i++)
        {
            var happened = events[i];
            if (happened.Time > from && happened.Time <= until)
            {
                happened.Tell(Node);
                if (_state != state)
                {
                    return;
                }
            }
        }
    }

    private void Follow()
    {
        if ((Choose(_machine.Always) ?? Choose(_state!.Next)) is not { } transition)
        {
            return;
        }

        foreach (var condition in transition.Conditions)
        {
            if (condition.Slot is { IsTrigger: true } trigger)
            {
                _values[trigger.Index] = 0f;
            }
        }

        Enter(transition.To, 0f);
        Show();
    }

    private StateMachine.Transition? Choose(StateMachine.Transition[] transitions)
    {
        var isAtEnd = !_state!.Clip.IsLoop && _time >= _state.Clip.Length;
        foreach (var transition in transitions)
        {
            if (Holds(transition, isAtEnd))
            {
                return transition;
            }
        }

        return null;
    }

    private bool Holds(StateMachine.Transition transition, bool isAtEnd)
    {
        // A transition to the current state needs a trigger. Otherwise, it could restart the state in every frame.
        var holds = transition.To != _state;
        foreach (var condition in transition.Conditions)
        {
            if (!condition.Holds(_values, isAtEnd))
            {
                return false;
            }

            holds |= condition.Slot is { IsTrigger: true };
        }

        return holds;
    }
}
