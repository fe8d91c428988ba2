/*
 * Switches the unit between a frozen and an active state, depending on company in its column.
 * Activate sets the initial state, and Tick compares it with the field at intervals and handles
 * each change. Freezing takes effect at once, but waking up releases the walk and attack channels
 * only when a timer ends. The timer can outlive the state that started it, so every later change
 * and Deactivate must raise _awakening.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Keeps the unit from walking and attacking while it is alone in its column. Only units of its own side whose card
/// type is <see cref="CardType.Unit"/> count as company.
/// </summary>
internal sealed class RobogolemEffect(RobogolemEffectInfo info, Buff buff) : EffectBase(buff)
{
    private static readonly CardType[] CardTypes = [CardType.Unit];
    private readonly NamedAnimation _aloneIdle = NamedAnimation.Of(info.AloneIdleAnimation);
    private bool _alone;

    /// <summary>
    /// Counter that cancels outdated wake-ups. Waking up takes a while, and it fails if the counter changes meanwhile.
    /// </summary>
    private int _awakening;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        // A unit that starts alone is frozen without the transition animation, which only Tick
        // plays.
        _alone = IsAlone();
        if (_alone)
        {
            Freeze();
        }

        Target.UpdateWalkAnimation();
    }

    public override void Tick(int frame)
    {
        // The search for company runs only in every SlowTickFrames-th frame, so a change may be
        // noticed a little late.
        if (frame % FightState.SlowTickFrames != 0 || IsAlone() == _alone)
        {
            return;
        }

        _alone = !_alone;
        // Must happen before Awake copies the counter. If a wake-up started at 3 and the unit is
        // alone again before it ends, the counter is 4, and the old timer leaves the unit frozen.
        _awakening++;
        if (_alone)
        {
            Freeze();
            Play(info.AloneAnimation);
        }
        else
        {
            Awake(frame);
        }

        Target.UpdateWalkAnimation();
    }

    public override void Deactivate(bool clear)
    {
        // Outdates a wake-up that is still pending, as the channels are released right here.
        _awakening++;
        Release();
        Target.IdleAnimation.Remove(this);
        // If the unit isn't alone, the event with isAlone: false was already sent by Awake, or the
        // unit was never reported as alone.
        if (_alone)
        {
            Fight.Events.UnitLeftAlone(Target, isAlone: false);
        }

        base.Deactivate(clear);
    }

    private bool IsAlone()
    {
        // The list is borrowed and must be returned, so the result is read before that.
        var others = Fight.Lists.Rent();
        Fight.Targets.Filter(
            new() { Exclude = Target, Team = Target.Team, CardTypes = CardTypes, Col = Target.LogicCoords.Col }, others);
        var alone = others.Count == 0;
        Fight.Lists.Return(others);
        return alone;
    }

    private void Freeze()
    {
        Target.IdleAnimation.Add(this, _aloneIdle.Name, _aloneIdle.Priority);
        Target.AddChannelDisabler(BattleUnitChannelsE.Walk, this);
        Target.AddChannelDisabler(BattleUnitChannelsE.AttackOwner, this);
        Fight.Events.UnitLeftAlone(Target, isAlone: true);
    }

    /// <summary>
    /// The idle animation and the event change at once, while the channels stay blocked for the
    /// length of the wake-up animation.
    /// </summary>
    private void Awake(int frame)
    {
        Target.IdleAnimation.Remove(this);
        Fight.Events.UnitLeftAlone(Target, isAlone: false);
        Play(info.AccompaneAnimation);
        var awakening = _awakening;
        Fight.Timers.At(frame + LogicFrames.FromSeconds(Target.Card.Animations[info.AccompaneAnimation]), () =>
        {
            if (awakening == _awakening)
            {
                Release();
            }
        });
    }

    private void Release()
    {
        Target.RemoveChannelDisabler(BattleUnitChannelsE.Walk, this);
        Target.RemoveChannelDisabler(BattleUnitChannelsE.AttackOwner, this);
    }

    private void Play(string animation)
    {
        if (animation.Length > 0)
        {
            Target.SafeView?.PlayOnce(animation, 0, AnimationPurpose.Plain);
        }
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_alone);
    }
}
