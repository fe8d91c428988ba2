using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.StateMachines;

/// <summary>Runs a state machine on its node and the nodes below.</summary>
public sealed class Animator : Component, IUpdated
{
    private readonly StateMachine _machine;
    private readonly float[] _values;
    private readonly BoundClip?[] _clips;
    private StateMachine.State? _state;
    private float _time;
    private float _heardUntil;

    public Animator(StateMachine machine)
    {
        _machine = machine;
        _values = [.. machine.Values.Values.Select(v => v.Start)];
        _clips = new BoundClip?[machine.States.Count];
    }

    /// <summary>Name of the state that plays; empty before the animator first runs.</summary>
    public string State => _state?.Name ?? "";

    public float Speed { get; set; } = 1f;

    /// <summary>A clip has the name of its state.</summary>
    public IEnumerable<Clip> Clips => _machine.States.Select(s => s.Clip);

    public bool HasClip(string name) => _machine.Find(name) != null;

    /// <summary>In seconds; 0 when there is no such clip.</summary>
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

    /// <summary>Holds until a change of states uses it. One that isn't declared leads to the state of its name.</summary>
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

    /// <summary>Goes to a state at once.</summary>
    /// <param name="normalisedTime">0 is the start of its clip, 1 its end; what lies before is not told as events.</param>
    public void Play(string state, float normalisedTime = 0f)
    {
        if (_machine.Find(state) is not { } found)
        {
            Log.Warning($"#app# The animator of {Node} has no state \"{state}\"");
            return;
        }

        Enter(found, found.Clip.Length * normalisedTime);
    }

    /// <summary>Lets time pass, also while the component is off; 0 seconds show the current state at once.</summary>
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

        // An event at the very start, or at the end for who begins there, is still to come.
        _heardUntil = time - 1e-5f;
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
            _heardUntil = -1f;
            TellEvents(state, _time);
        }
    }

    private void TellEvents(StateMachine.State state, float until)
    {
        var from = _heardUntil;
        _heardUntil = until;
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
        if ((Choose(_machine.Always) ?? Choose(_state!.Next)) is not { } way)
        {
            return;
        }

        foreach (var condition in way.Conditions)
        {
            if (condition.Slot is { IsTrigger: true } trigger)
            {
                _values[trigger.Index] = 0f;
            }
        }

        Enter(way.To, 0f);
        Show();
    }

    private StateMachine.Way? Choose(StateMachine.Way[] ways)
    {
        var isAtEnd = !_state!.Clip.IsLoop && _time >= _state.Clip.Length;
        foreach (var way in ways)
        {
            if (Holds(way, isAtEnd))
            {
                return way;
            }
        }

        return null;
    }

    private bool Holds(StateMachine.Way way, bool isAtEnd)
    {
        // A lasting condition of "always" mustn't begin its own state again and again.
        var holds = way.To != _state;
        foreach (var condition in way.Conditions)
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
