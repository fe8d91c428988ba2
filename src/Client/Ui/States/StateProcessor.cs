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

    /// <summary>
    /// Applies a state after the states on which it is based. Returns the duration of the longest change, in seconds.
    /// </summary>
    public float Apply(StateReference state)
    {
        // Each call uses only its own part of the list, because a change may run code that applies another state before
        // this call has ended.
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

    /// <summary>
    /// Stops the clip, whichever state started it. The clip jumps to its end when it is next updated.
    /// </summary>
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

    /// <summary>
    /// Jumps to the clip's end. Returns the fraction of the clip that had been played before; 0 if it wasn't playing.
    /// </summary>
    public float Finish(BoundClip clip)
    {
        // First add the clips that were started since the last update, because they aren't in the list yet.
        view.States.ForEach(HandleStateAnimations);
        return (_animations.Find(info => info.Clip == clip && !info.IsFinished) ?? new StateAnimationInfo(clip)).Finish();
    }

    /// <summary>Jumps to the end of all clips that don't repeat.</summary>
    public void FinishAll()
    {
        view.States.ForEach(HandleStateAnimations);
        HandleStateAnimations(view.InitialState);
        foreach (var info in _animations)
        {
            if (info.IsFinished || !info.Clip.Clip.IsLoop)
            {
                info.Finish();
            }
        }

        _animations.RemoveAll(static info => info.IsFinished);
    }

    public void HandleStateAnimations(StateReference state) => state.HandleScheduledStates(this);

    /// <summary>Called once a frame while there are clips to play.</summary>
    public void OnUpdate()
    {
        _hasScheduled = false;
        foreach (var state in view.States)
        {
            HandleStateAnimations(state);
        }

        HandleStateAnimations(view.InitialState);

        // The loop uses an index because handlers of a clip's event may call Finish, which can add clips to the list.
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

    /// <summary>
    /// Updates the processor once a frame while there are clips to play. A view without running clips costs no time.
    /// </summary>
    private sealed class Ticker(StateProcessor processor) : Component, IUpdated
    {
        public void Update()
        {
            processor.OnUpdate();
            Enabled = processor._animations.Count > 0 || processor._hasScheduled;
        }
    }
}
