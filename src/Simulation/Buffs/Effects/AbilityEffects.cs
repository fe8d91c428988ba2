/*
 * Changes the target in Activate and takes the change back in Deactivate, whatever the value of
 * clear, since no further buffs are applied here. Channel disablers, bullet overrides and
 * ghostliness are registered with the effect itself as the key, so that ending one buff withdraws
 * only its own entry. IgnoreBuffGroupFilterEffect changes nothing on the unit. Instead, it is
 * asked through IgnoreBuff whether an offered buff should be refused.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using IgnoreCheckTypesE = Kesh.Content.Battle.Buffs.IgnoreBuffGroupFilterEffectInfo.IgnoreCheckTypesE;

namespace Kesh.Simulation.Buffs.Effects;

// Effects that change what a unit can do, what can be done to it, or how it looks, while the buff lasts.

internal sealed class DisableChannelEffect(DisableChannelEffectInfo info, Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        foreach (var channel in info.Channels)
        {
            Target.AddChannelDisabler(channel.Data.Channel, this);
        }
    }

    public override void Deactivate(bool clear)
    {
        foreach (var channel in info.Channels)
        {
            Target.RemoveChannelDisabler(channel.Data.Channel, this);
        }

        base.Deactivate(clear);
    }
}

internal sealed class AttachTalentsEffect(AttachTalentsEffectInfo info, Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        foreach (var id in info.Talents)
        {
            // Ids without a talent in the content are skipped. Deactivate repeats the same lookup,
            // so both methods deal with the same talents.
            if (Fight.Content.Talents.TryGetValue(id, out var talent))
            {
                Target.AddTalent(talent);
            }
        }
    }

    public override void Deactivate(bool clear)
    {
        foreach (var id in info.Talents)
        {
            if (Fight.Content.Talents.TryGetValue(id, out var talent))
            {
                Target.RemoveTalent(talent);
            }
        }

        base.Deactivate(clear);
    }
}

internal sealed class ChangeBulletEffect(ChangeBulletEffectInfo info, EffectDef def, Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        // The bullet is found by the definition's ReferenceId, while its priority comes from the
        // record. If there is no such bullet, nothing is overridden, but Deactivate still calls
        // Remove.
        if (Fight.Content.Bullets.TryGetValue(def.ReferenceId, out var bullet))
        {
            Target.OverrideBullet.Add(this, bullet, info.NewBullet.Data.Priority);
        }
    }

    public override void Deactivate(bool clear)
    {
        Target.OverrideBullet.Remove(this);
        base.Deactivate(clear);
    }
}

internal sealed class GhostlyEffect(Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        Target.SetGhostlyEnabled(this, true);
    }

    public override void Deactivate(bool clear)
    {
        Target.SetGhostlyEnabled(this, false);
        base.Deactivate(clear);
    }
}

internal sealed class IgnoreBuffGroupFilterEffect(IgnoreBuffGroupFilterEffectInfo info, Buff buff)
    : EffectBase(buff), IBuffGroupChecker
{
    /// <summary>
    /// Whether the buff is refused because of its groups. If the check type is <see cref="IgnoreCheckTypesE.And"/>,
    /// buffs without any group are refused too.
    /// </summary>
    public bool IgnoreBuff(Buff offered)
    {
        // Needs its own check, because the loop below would treat None like a type for which one
        // shared group is enough.
        if (info.CheckType == IgnoreCheckTypesE.None)
        {
            return false;
        }

        // Stop at the first group that settles the result.
        var all = info.CheckType == IgnoreCheckTypesE.And;
        foreach (var group in offered.Card.Groups)
        {
            // Example: the offered buff has groups A and B, and only A is ignored. With And, A
            // passes, B is missing from the list, and the buff is accepted. Otherwise, A settles
            // it and the buff is refused.
            if (info.IgnoreGroups.Contains(group) != all)
            {
                return !all;
            }
        }

        return all;
    }
}
