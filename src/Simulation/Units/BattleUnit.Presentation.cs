using Kesh.Content.Battle;

namespace Kesh.Simulation.Units;

/// <summary>What a unit asks of its view. Without a view nothing here does anything, and no fight depends on it.</summary>
public sealed partial class BattleUnit
{
    private List<object>? _ghostly;
    private int _noAnimationFrames;

    internal OverrideContainer<string> IdleAnimation { get; } = new();

    internal OverrideContainer<string> WalkAnimation { get; } = new();

    internal OverrideContainer<string> RunAnimation { get; } = new();

    /// <summary>The view calls this when an animation that was played once is over: back to standing or walking.</summary>
    public void ResumeAnimation()
    {
        if (!UpdateWalkAnimation())
        {
            PlayIdleAnimation();
        }
    }

    internal void PlayIdleAnimation() =>
        SafeView?.PlayLoop(IdleAnimation.GetValue(UnitAnimationNames.Idle)!);

    /// <summary>Shows how it walks, if it is on its way at all.</summary>
    internal bool UpdateWalkAnimation()
    {
        if (State != BattleUnitStatesE.Movement)
        {
            return false;
        }

        if (SafeView is not { } view)
        {
            return true;
        }

        if (!IsChannelAllow(BattleUnitChannelsE.Walk))
        {
            PlayIdleAnimation();
        }
        else if (IsRunning)
        {
            view.PlayLoop(RunAnimation.GetValue(UnitAnimationNames.Run)!);
        }
        else
        {
            view.PlayLoop(WalkAnimation.GetValue(UnitAnimationNames.Walk)!);
        }

        return true;
    }

    /// <summary>The ghostly look stays while anyone asks for it.</summary>
    internal void SetGhostlyEnabled(object owner, bool enabled)
    {
        _ghostly ??= [];
        if (!enabled)
        {
            _ghostly.Remove(owner);
        }
        else if (!_ghostly.Contains(owner))
        {
            _ghostly.Add(owner);
        }

        SafeView?.SetGhostlyEnabled(_ghostly.Count > 0);
    }

    private void FixAnimation(IUnitView view)
    {
        if (State != BattleUnitStatesE.Movement || view.IsMainAnimationPlaying)
        {
            _noAnimationFrames = 0;
            return;
        }

        // One frame without an animation is the change from one to the next.
        if (++_noAnimationFrames >= 2)
        {
            _fight.Events.Log(FightLogLevel.Error, $"#{Code}# Movement animation is broke.");
            UpdateWalkAnimation();
        }
    }
}
