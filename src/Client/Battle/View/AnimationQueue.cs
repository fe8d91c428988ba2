using Kesh.Engine.Skeletons;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Plays a unit's animations one after the other. An animation that doesn't loop lasts for a given number of frames.
/// These are frames of the fight or, outside a fight, displayed frames.
/// </summary>
internal sealed class AnimationQueue
{
    private readonly Queue<Step> _steps = new();
    private Step _current;
    private int _framesLeft;
    private string _lastName = "";
    private bool _isLastLoop;

    /// <summary>
    /// Called with the purpose of an animation when it has ended, unless it was <see cref="AnimationPurpose.Plain"/>.
    /// </summary>
    public Action<AnimationPurpose>? Ended { get; set; }

    /// <summary>
    /// The skeleton on which the next animation plays. It may be replaced while animations are waiting.
    /// </summary>
    public Skeleton? Main { get; set; }

    public bool IsBusy => _framesLeft > 0;

    public void PlayOnce(string name, int frames, AnimationPurpose purpose)
    {
        Remember(name, isLoop: false);
        Add(new Step(name, frames, purpose));
    }

    public void PlayLoop(string name)
    {
        if (_lastName == name && _isLastLoop)
        {
            return;
        }

        Remember(name, isLoop: true);
        Add(new Step(name, 0, AnimationPurpose.Plain));
    }

    /// <summary>Counts down by one frame.</summary>
    public void Tick()
    {
        if (_framesLeft > 0 && --_framesLeft == 0)
        {
            Finish();
        }
    }

    /// <summary>Ends the current animation if it has this purpose.</summary>
    public void End(AnimationPurpose purpose)
    {
        if (_framesLeft > 0 && _current.Purpose == purpose)
        {
            _framesLeft = 0;
            Finish();
        }
    }

    public void Clear()
    {
        _steps.Clear();
        _framesLeft = 0;
        Remember("", isLoop: false);
    }

    /// <summary>
    /// Called when the skeleton has been replaced. The next loop starts on the new skeleton, even if the old one was
    /// already playing the same loop.
    /// </summary>
    public void Forget() => Remember("", isLoop: false);

    private void Remember(string name, bool isLoop) => (_lastName, _isLastLoop) = (name, isLoop);

    private void Add(in Step step)
    {
        if (IsBusy)
        {
            _steps.Enqueue(step);
        }
        else
        {
            Begin(step);
        }
    }

    private void Finish()
    {
        var purpose = _current.Purpose;
        while (!IsBusy && _steps.TryDequeue(out var next))
        {
            Begin(next);
        }

        if (purpose != AnimationPurpose.Plain)
        {
            Ended?.Invoke(purpose);
        }
    }

    private void Begin(in Step step)
    {
        _current = step;
        _framesLeft = step.Frames;
        Main?.Play(step.Name, loop: step.Frames == 0);
    }

    /// <param name="Frames">
    /// Length in frames. 0 means that the animation is repeated until the next one starts, which can happen at any
    /// time.
    /// </param>
    private readonly record struct Step(string Name, int Frames, AnimationPurpose Purpose);
}
