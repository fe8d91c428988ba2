using Kesh.Engine.Clips;
using Kesh.Runtime;

namespace Kesh.Client.Ui.States;

/// <summary>A clip that a state plays, by real time.</summary>
public sealed class StateAnimationInfo
{
    private int _nextEventIndex;

    /// <param name="clip">On its node.</param>
    /// <param name="randomStartTime">Waits for up to its own length, so that many alike things don't move as one.</param>
    public StateAnimationInfo(BoundClip clip, bool randomStartTime = false)
    {
        Clip = clip;
        StartTime = Now + (randomStartTime ? Random.Shared.NextDouble() * Duration : 0);
    }

    public BoundClip Clip { get; }

    public double StartTime { get; private set; }

    public bool IsFinished { get; set; }

    private static double Now => FrameLoop.Current.Clock.RealTime;

    private float Duration => Clip.Clip.Length;

    public void OnUpdate()
    {
        var time = IsFinished ? Duration : (float)(Now - StartTime);
        Clip.Sample(time);

        // One a frame: a clip that ends in a long frame may leave some unsaid.
        var events = Clip.Clip.Events;
        if (_nextEventIndex < events.Count && time >= events[_nextEventIndex].Time)
        {
            events[_nextEventIndex++].Tell(Clip.Target);
        }

        if (time < Duration)
        {
            return;
        }

        if (Clip.Clip.IsLoop && !IsFinished)
        {
            StartTime = Now;
            _nextEventIndex = 0;
        }
        else
        {
            IsFinished = true;
        }
    }

    /// <summary>Shows the last moment; returns which share of the clip had passed.</summary>
    public float Finish()
    {
        var share = Duration > 0f ? Math.Clamp((float)(Now - StartTime) / Duration, 0f, 1f) : 1f;
        Clip.Sample(Duration);
        IsFinished = true;
        return share;
    }
}
