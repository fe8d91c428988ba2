using Kesh.Content.Battle;

namespace Kesh.Simulation.Units;

/// <summary>Calls to the unit's view, if it has one. No fight depends on them.</summary>
public sealed partial class BattleUnit
{
    private List<object>? _ghostly;
    private int _noAnimationFrames;

    internal OverrideContainer<string> IdleAnimation { get; } = new();

    internal OverrideContainer<string> WalkAnimation { get; } = new();

    internal OverrideContainer<string> RunAnimation { get; } = new();

    /// <summary>Shows the unit standing or walking again.</summary>
    public void ResumeAnimation()
    {
        if (!UpdateWalkAnimation())
        {
            PlayIdleAnimation();
        }
    }

    internal void PlayIdleAnimation() =>
        SafeView?.PlayLoop(IdleAnimation.GetValue(UnitAnimationNames.Idle)!);

    /// <summary>Shows whether and how the unit walks. Returns false if it isn't in the movement state.</summary>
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

    /// <summary>
    /// Switches the ghostly look on or off for one effect. The unit looks ghostly while at least one effect wants it
    /// to.
    /// </summary>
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

        // A single frame without an animation isn't an error yet.
        if (++_noAnimationFrames >= 2)
        {
            _fight.Events.Log(FightLogLevel.Error, $"#{Code}# Movement animation is broke.");
            UpdateWalkAnimation();
        }
    }
}
