using Kesh.Core.Text;
using Kesh.Runtime;

namespace Kesh.Core.Time;

public enum TimerState
{
    Active,

    /// <summary>The countdown has reached zero in this call.</summary>
    Complete,
    Finished,
}

/// <summary>
/// Methods for countdowns that are stored as a number of seconds. Every method counts down, so call only one of them
/// per update. A time step of 0 stands for the game time since the previous frame.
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
