/*
 * Lets a view's state start, stop or swap animations of tweens, clips and skeletons. Each
 * description holds its target and settings from construction on, and its Apply does the work.
 * Tweens and skeletons are driven directly, whereas clips are only scheduled on the state that is
 * passed in. Where Apply returns a number, it is the length of what was started, or 0 if there is
 * nothing to wait for.
 */
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Tweens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Skeletons;
using Kesh.Runtime;

namespace Kesh.Client.Ui.States;

/// <summary>Plays or stops tween sequences.</summary>
/// <param name="sequence">Name of the sequences to play; null to stop all sequences.</param>
public sealed class TweenDescription(BaseTweenAnimation? animation, string? sequence)
    : StateDescription<BaseTweenAnimation>(animation)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.TweenAnimation;

    public override float Apply(StateReference state, ReferenceView view)
    {
        if (sequence != null)
        {
            return Target!.PlaySequence(sequence);
        }

        Target!.StopAll();
        return 0f;
    }

    protected override string Describe() => sequence == null ? $"{Name} stop animations" : $"{Name} start animation {sequence}";
}

public enum AnimationImpactType { StartAnimation, StopAnimation }

/// <summary>Plays or stops a clip.</summary>
public sealed class ClipDescription(ViewClip? animation, AnimationImpactType impact, bool isStartTimeRandomized = false)
    : StateDescription
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Animation;

    public ViewClip? Animation => animation;

    public AnimationImpactType AnimationImpactType => impact;

    public override bool IsEmpty => animation == null;

    /// <summary>
    /// Call this only while IsEmpty is false, because the clip is dereferenced without a check.
    /// </summary>
    public override float Apply(StateReference state, ReferenceView view)
    {
        var clip = animation!.Bound;
        var info = new StateAnimationInfo(clip, isStartTimeRandomized);
        if (impact == AnimationImpactType.StopAnimation)
        {
            state.ScheduleForStopping(info);
            return 0f;
        }

        state.ScheduleForPlaying(info);
        // Playing is only scheduled above, so this puts the clip's pose at time 0 in place right
        // away.
        clip.Sample(0f);
        // A loop has no end to wait for, so it counts as 0; a clip of length 1.5 that plays once
        // returns 1.5.
        return clip.Clip.IsLoop ? 0f : clip.Clip.Length;
    }

    protected override string Describe() =>
        $"{(impact == AnimationImpactType.StartAnimation ? "start" : "stop")} animation {animation!.Name} on {animation.Bound.Target.Name}";
}

/// <summary>Plays an animation of a skeleton once, and then another one.</summary>
public sealed class SkeletonAnimationsDescription(Skeleton? skeleton, string oneShot, string idle, bool isIdleLooped)
    : StateDescription<Skeleton>(skeleton)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.SkeletonAnimation;

    public override float Apply(StateReference state, ReferenceView view)
    {
        // Not awaited: Play runs up to its first await, so the one-shot has been started when this
        // returns, and the rest follows later.
        Play(Target!).Forget($"#ui# {Name}");
        // The idle counts with one full pass even if it loops: 0.5 for the one-shot and 2 for the
        // idle give 2.5.
        return Target!.GetDuration(oneShot) + Target.GetDuration(idle);
    }

    protected override string Describe() => $"{Name} set animations {oneShot} {idle}";

    private async Task Play(Skeleton target)
    {
        var end = target.PlayOnce(oneShot);
        // Read after PlayOnce, so that the count includes this call's own start. A different count
        // after the wait means that something else was played.
        var own = target.PlayCount;
        await end;
        // The name is compared only if the skeleton has the one-shot; otherwise it could never
        // match, and the idle would be skipped.
        if (target.IsDestroyed || target.PlayCount != own || (target.HasAnimation(oneShot) && target.Animation != oneShot))
        {
            // The skeleton is gone, or other code has changed its animation in the meantime.
            return;
        }

        if (isIdleLooped)
        {
            target.PlayLoop(idle);
        }
        else if (target.HasAnimation(idle))
        {
            target.Play(idle, loop: false);
        }
    }
}

/// <summary>Changes the figure that a skeleton shows.</summary>
public sealed class SkeletonDataDescription(Skeleton? skeleton, SkeletonData data) : StateDescription<Skeleton>(skeleton)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.SkeletonAnimation;

    protected override void Apply(Skeleton target, ReferenceView view)
    {
        // The order matters: the old figure is cleared while its data is still set, and the
        // restart must see the new data.
        target.Clear();
        target.Data = data;
        target.Restart();
    }

    protected override string Describe() => $"{Name} set skeleton {data}";
}
