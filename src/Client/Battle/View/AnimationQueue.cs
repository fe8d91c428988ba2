using Kesh.Engine.Skeletons;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// A unit's animations one after the other. How long each lasts is counted in frames of the fight, or in displayed ones
/// outside a fight, whatever the skeleton shows meanwhile.
/// </summary>
internal sealed class AnimationQueue
{
    private readonly Queue<Step> _steps = new();
    private Step _current;
    private int _framesLeft;
    private string _lastName = "";
    private bool _isLastLoop;

    /// <summary>Told why an animation was played when it is over.</summary>
    public Action<AnimationPurpose>? Ended { get; set; }

    /// <summary>On which the next animation plays; the face may change while others wait.</summary>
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

    /// <summary>One frame passed.</summary>
    public void Tick()
    {
        if (_framesLeft > 0 && --_framesLeft == 0)
        {
            Finish();
        }
    }

    /// <summary>Ends what plays now, if it plays for this.</summary>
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

    /// <summary>The next loop plays even if it was the last one: the skeleton is another.</summary>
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

    /// <param name="Frames">0 loops, and lets the next one begin at once.</param>
    private readonly record struct Step(string Name, int Frames, AnimationPurpose Purpose);
}
