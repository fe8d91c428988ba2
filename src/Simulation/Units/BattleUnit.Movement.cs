/*
 * Switches the unit between states and works out its speed and whether it may walk. SetState cuts
 * short the attack or cast that the unit leaves, starts the new state's animation and then raises
 * StateChanged. Tick calls CalcSpeed, which ends by updating the running flag. Channels and
 * running reach the view through UpdateWalkAnimation, which acts only in the movement state.
 */
using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Units;

/// <summary>
/// The unit's state, speed and channels. A channel is something that buffs can switch off, such as walking or taking
/// damage.
/// </summary>
public sealed partial class BattleUnit
{
    internal void SetState(BattleUnitStatesE value, int frame)
    {
        var old = State;
        if (value == old)
        {
            return;
        }

        TriggerData.LastState = old;
        State = value;
        if (old is BattleUnitStatesE.BattleCry or BattleUnitStatesE.Talent)
        {
            ActiveTalent = null;
            if (frame < LastTalentFrame)
            {
                SafeView?.EndAnimation(AnimationPurpose.Talent);
                // A cast due to end at frame 130 but left at 100 now ends at 101. It then blocks
                // CanWalk until 102 and CanStartAttack until 103.
                LastTalentFrame = frame + 1;
            }
        }
        else if (old == BattleUnitStatesE.Attack)
        {
            if (frame < LastAttackFrame)
            {
                SafeView?.EndAnimation(AnimationPurpose.Attack);
                LastAttackFrame = frame + 1;
            }

            // Cancel an attack that hasn't struck or shot yet.
            _impactAttackFrame = -1;
            // Both frames are tested for equality, so -1 matches no frame of the fight.
            // _startAttackFrame stays, so the cancelled attack still counts towards the cooldown.
            _preImpactAttackFrame = -1;
        }

        if (value is BattleUnitStatesE.Spawn or BattleUnitStatesE.BattleCry or BattleUnitStatesE.Idle)
        {
            PlayIdleAnimation();
        }
        else if (value == BattleUnitStatesE.Movement)
        {
            UpdateWalkAnimation();
            if (IsWalking)
            {
                StartWalkingFrame = frame;
                SafeView?.PlayIdleToWalk();
            }
        }

        StateChanged?.Invoke();
    }

    internal void AddChannelDisabler(BattleUnitChannelsE channel, object owner)
    {
        // The mask must be stored first, because UpdateWalkAnimation reads it through
        // IsChannelAllow.
        DisabledChannels = _channels.Disable(channel, owner);
        UpdateWalkAnimation();
    }

    internal void RemoveChannelDisabler(BattleUnitChannelsE channel, object owner)
    {
        DisabledChannels = _channels.Enable(channel, owner);
        UpdateWalkAnimation();
    }

    /// <summary>
    /// An attack without a target, which is one on a castle, holds the unit in place even between
    /// blows.
    /// </summary>
    internal bool CanWalk(int frame) =>
        LastAttackFrame < frame
        && LastTalentFrame < frame
        && (State != BattleUnitStatesE.Attack || AttackTarget is not null)
        && IsChannelAllow(BattleUnitChannelsE.Walk)
        && Speed > 0f;

    /// <summary>Puts the unit at a position and clears its planned step.</summary>
    internal void MoveTo(in Coords cell, in LogicPoint position)
    {
        LogicCoords = cell;
        LogicPosition = position;
        NextLogicPosition = null;
    }

    private void CalcSpeed()
    {
        // Starting from the cached value keeps the factors from piling up over the frames.
        Speed = _cachedParams.Speed;
        foreach (var modifier in BuffHolder.SpeedModifiers)
        {
            Speed *= modifier.GetSpeedModifier();
        }

        foreach (var replacer in BuffHolder.SpeedReplacers)
        {
            // Discards the product above, and the last replacer wins: 2 * 1.5 = 3 becomes 0 if it
            // returns 0.
            Speed = replacer.GetSpeed();
        }

        CalcRunning();
    }

    /// <summary>Updates whether the unit runs. It does while at least one of its buffs makes it run.</summary>
    internal void CalcRunning()
    {
        var running = false;
        foreach (var modifier in BuffHolder.SpeedModifiers)
        {
            running |= modifier.IsRunning();
        }

        // The view is called only on a change, not in each frame.
        if (running != IsRunning)
        {
            IsRunning = running;
            UpdateWalkAnimation();
        }
    }
}
