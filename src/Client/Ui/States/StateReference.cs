using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Ui.States;

/// <summary>
/// A state of a view. It is a list of changes. If the state is based on other states, their changes are applied first.
/// </summary>
public sealed class StateReference : BaseReference<StateRole>
{
    private readonly List<StateAnimationInfo> _scheduledForPlaying = [];
    private readonly List<StateAnimationInfo> _scheduledForStopping = [];
    private bool _isDirty;

    public List<StateRole> ParentRoles { get; } = [];

    public List<StateDescription> Description { get; } = [];

    public void ScheduleForPlaying(StateAnimationInfo info)
    {
        _scheduledForPlaying.Add(info);
        _isDirty = true;
    }

    public void ScheduleForStopping(StateAnimationInfo info)
    {
        _scheduledForStopping.Add(info);
        _isDirty = true;
    }

    /// <summary>Gives the processor the clips that were started or stopped since the previous call.</summary>
    public void HandleScheduledStates(StateProcessor processor)
    {
        if (!_isDirty)
        {
            return;
        }

        _isDirty = false;
        foreach (var info in _scheduledForPlaying)
        {
            processor.Run(info);
        }

        foreach (var info in _scheduledForStopping)
        {
            processor.Stop(info);
        }

        _scheduledForPlaying.Clear();
        _scheduledForStopping.Clear();
    }
}
