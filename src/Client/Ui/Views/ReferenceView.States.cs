using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.States;
using Kesh.Core.Time;

namespace Kesh.Client.Ui.Views;

/// <summary>Looks that authors described.</summary>
public sealed partial class ReferenceView
{
    /// <summary>Ends when the state's animations are over.</summary>
    public Task SetState(StateRole role, bool quietly = false) =>
        Find(States, role, quietly ? null : "state") is { } state ? ApplyState(state) : Task.CompletedTask;

    public Task ApplyState(StateReference state)
    {
        StateHistory.Add(state.Role);
        LastState = state.Role;
        var duration = (_stateProcessor ??= new StateProcessor(this)).Apply(state);
        return duration > 0f ? Waits.WaitSeconds(duration) : Task.CompletedTask;
    }

    /// <summary>Shows the last moment of the clips that the state starts; returns how far they had come by themselves.</summary>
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
}
