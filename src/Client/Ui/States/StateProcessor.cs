using Kesh.Client.Ui.Views;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.States;

/// <summary>Applies the states of one view and plays the clips that they start.</summary>
public sealed class StateProcessor(ReferenceView view)
{
    private readonly List<StateAnimationInfo> _animations = [];
    private readonly List<StateReference> _nodes = [];
    private Ticker? _ticker;
    private bool _hasScheduled;

    /// <summary>Returns how many seconds the longest part takes.</summary>
    public float Apply(StateReference state)
    {
        // What hears a sound or a switch may apply another state of the view meanwhile: each keeps to its own part.
        var first = _nodes.Count;
        if (state.ParentRoles.Count > 0)
        {
            _nodes.AddRange(NodesSearcher.GetParents(state, view));
        }

        var (last, duration) = (_nodes.Count, 0f);
        for (var i = first; i < last; i++)
        {
            duration = Math.Max(duration, ApplyState(_nodes[i]));
        }

        _nodes.RemoveRange(first, last - first);
        return Math.Max(duration, ApplyState(state));
    }

    public void Run(StateAnimationInfo info)
    {
        Stop(info);
        _animations.Add(info);
    }

    /// <summary>Running clips like this one are shown at their end once more.</summary>
    public void Stop(StateAnimationInfo info)
    {
        foreach (var other in _animations)
        {
            if (other.Clip == info.Clip)
            {
                other.IsFinished = true;
            }
        }
    }

    /// <summary>Shows the clip's last moment; returns which share of it had passed by itself.</summary>
    public float Finish(BoundClip clip)
    {
        // One that was started in this frame doesn't run yet.
        view.States.ForEach(HandleStateAnimations);
        return (_animations.Find(info => info.Clip == clip && !info.IsFinished) ?? new StateAnimationInfo(clip)).Finish();
    }

    public void HandleStateAnimations(StateReference state) => state.HandleScheduledStates(this);

    /// <summary>Once a frame, as long as there are clips to play.</summary>
    public void OnUpdate()
    {
        _hasScheduled = false;
        foreach (var state in view.States)
        {
            HandleStateAnimations(state);
        }

        HandleStateAnimations(view.InitialState);

        // By index: what hears a clip's event may apply other states.
        for (var i = 0; i < _animations.Count; i++)
        {
            _animations[i].OnUpdate();
        }

        _animations.RemoveAll(static info => info.IsFinished);
    }

    private float ApplyState(StateReference state)
    {
        var duration = 0f;
        foreach (var description in state.Description)
        {
            if (!description.IsEmpty)
            {
                duration = Math.Max(duration, description.Apply(state, view));
            }

            if (description is ClipDescription)
            {
                _hasScheduled = true;
                _ticker ??= view.Node.Add(new Ticker(this));
                _ticker.Enabled = true;
            }
        }

        return duration;
    }

    /// <summary>A view at rest isn't called every frame: this is, while there is something to play.</summary>
    private sealed class Ticker(StateProcessor processor) : Component, IUpdated
    {
        public void Update()
        {
            processor.OnUpdate();
            Enabled = processor._animations.Count > 0 || processor._hasScheduled;
        }
    }
}
