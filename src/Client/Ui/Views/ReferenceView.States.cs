using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Tweens;
using Kesh.Core.Time;

namespace Kesh.Client.Ui.Views;

/// <content>States that are defined in the view's file.</content>
public sealed partial class ReferenceView
{
    /// <summary>
    /// Applies a state. The task ends when the state's animations are over, but doesn't wait for repeating clips or
    /// inner views.
    /// </summary>
    public Task SetState(StateRole role, bool quietly = false) =>
        Find(States, role, quietly ? null : "state") is { } state ? ApplyState(state) : Task.CompletedTask;

    public Task ApplyState(StateReference state)
    {
        StateHistory.Add(state.Role);
        LastState = state.Role;
        var duration = (_stateProcessor ??= new StateProcessor(this)).Apply(state);
        return duration > 0f ? Waits.WaitSeconds(duration) : Task.CompletedTask;
    }

    /// <summary>
    /// Jumps to the end of the clips that the state itself starts. Returns their average progress before the jump, from
    /// 0 to 1. Clips that weren't playing count as 0.
    /// </summary>
    public float FinishAnimationsForState(StateRole role)
    {
        var (sum, count) = (0f, 0);
        foreach (var description in Find(States, role)?.Description ?? [])
        {
            if (description is ClipDescription { IsEmpty: false, AnimationImpactType: AnimationImpactType.StartAnimation } start)
            {
                sum += (_stateProcessor ??= new StateProcessor(this)).Finish(start.Animation!.Bound);
                count++;
            }
        }

        return count == 0 ? 0f : sum / count;
    }

    /// <summary>
    /// Jumps to the end of all animations of this view and its inner views, except repeating clips. Without this, an
    /// animation that stopped when the view was hidden would continue when it is shown again.
    /// </summary>
    internal void FinishAnimations()
    {
        Node.Get<TweenAnimation>()?.FinishAll();
        _stateProcessor?.FinishAll();
        foreach (var inner in InnerRefs)
        {
            inner.InnerRef.FinishAnimations();
        }
    }
}
