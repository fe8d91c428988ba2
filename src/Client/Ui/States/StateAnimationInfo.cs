using Kesh.Engine.Clips;
using Kesh.Runtime;

namespace Kesh.Client.Ui.States;

/// <summary>A clip that a state plays in real time, or stops.</summary>
public sealed class StateAnimationInfo
{
    private int _nextEventIndex;

    /// <param name="randomStartTime">
    /// Whether the clip starts after a random delay, which is at most as long as the clip. This way, similar elements
    /// don't move in step.
    /// </param>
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

        // Raise at most one event per frame.
        var events = Clip.Clip.Events;
        if (_nextEventIndex < events.Count && time >= events[_nextEventIndex].Time)
        {
            events[_nextEventIndex++].Tell(Clip.Target);
        }

        // After a slow frame, some events can be left at the clip's end. Continue until they are raised, because
        // windows often close on the last one.
        if (time < Duration || (!IsFinished && _nextEventIndex < events.Count))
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

    /// <summary>Jumps to the clip's end. Returns the fraction of the clip that had been played before.</summary>
    public float Finish()
    {
        var share = Duration > 0f ? Math.Clamp((float)(Now - StartTime) / Duration, 0f, 1f) : 1f;
        Clip.Sample(Duration);
        IsFinished = true;
        return share;
    }
}
