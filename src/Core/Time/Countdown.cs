using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Core.Time;

public enum TimerState
{
    Active,

    /// <summary>Reached zero in this very step.</summary>
    Complete,
    Finished,
}

/// <summary>
/// Countdowns that are a plain number of seconds in their owner. Each of these calls steps it, so ask one of them
/// once an update. Without a step of its own it takes the displayed frame's.
/// </summary>
public static class Countdown
{
    public static TimerState ProcessTimer(this ref float value, float deltaTime = 0f)
    {
        if (value <= 0f)
        {
            return TimerState.Finished;
        }

        value -= deltaTime.Approx(0f) ? FrameLoop.Current.Clock.Delta : deltaTime;
        return value <= 0f ? TimerState.Complete : TimerState.Active;
    }

    public static bool IsTimerActive(this ref float value, float deltaTime = 0f) =>
        value.ProcessTimer(deltaTime) == TimerState.Active;

    public static bool IsTimerComplete(this ref float value, float deltaTime = 0f) =>
        value.ProcessTimer(deltaTime) == TimerState.Complete;

    public static bool IsTimerFinished(this ref float value, float deltaTime = 0f) =>
        value.ProcessTimer(deltaTime) == TimerState.Finished;
}
