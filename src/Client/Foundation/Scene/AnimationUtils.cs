using Kesh.Core.Time;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Foundation.Scene;

/// <summary>Plays animations by name. If an animation is missing, waiting for it ends at once.</summary>
public static class AnimationUtils
{
    /// <summary>Returns the length of an animation, in logic frames.</summary>
    public static int GetFramesCount(this Skeleton animation, string name) =>
        LogicFrames.FromSeconds(animation.GetDuration(name));

    /// <param name="stop">
    /// Cancel it when the animated object is hidden. Otherwise code that waits for the animation could run while the
    /// object is already used for something else.
    /// </param>
    public static Task PlayOnce(this Skeleton? animation, string name, CancellationToken stop = default)
    {
        var duration = animation?.GetDuration(name) ?? 0f;
        if (duration == 0f)
        {
            return Task.CompletedTask;
        }

        animation!.Play(name, loop: false);
        return Waits.WaitSeconds(duration, stop);
    }

    public static void PlayLoop(this Skeleton? animation, string name) => animation?.Play(name, loop: true);

    public static Task PlayOnce(this Animator? animator, string name, CancellationToken stop = default)
    {
        if (animator == null || !animator.HasClip(name))
        {
            return Task.CompletedTask;
        }

        animator.SetTrigger(name);
        return Waits.WaitSeconds(animator.GetClipLength(name), stop);
    }
}
