using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

// Effects that happen once and don't change hit points.

/// <summary>
/// Removes all buffs of a group from the unit, including the effect's own buff if it belongs to that group.
/// </summary>
internal sealed class DeactivateEffectGroupImpactEffect(EffectDef def, Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        if (def.ReferenceId != 0)
        {
            RemoveGroup(Target.BuffHolder.Buffs, def.ReferenceId);
            RemoveGroup(Target.BuffHolder.PendingBuffs, def.ReferenceId);
        }
    }

    private void RemoveGroup(IReadOnlyList<Buff> buffs, int group)
    {
        for (var i = 0; i < buffs.Count; i++)
        {
            if (buffs[i].Card.Groups.AsSpan().Contains(group))
            {
                Target.RemoveBuff(buffs[i]);
            }
        }
    }
}

/// <summary>Shows a visual effect that depends on the number of figures that the unit has left.</summary>
internal sealed class AddFxBySubunitsImpactEffect(AddFxBySubunitsImpactEffectInfo info, Buff buff)
    : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        foreach (var item in info.Items)
        {
            if (item.Count == Target.AliveSubunits)
            {
                Fight.PlaceFx(new FxPaths(item.AllyFx, item.EnemyFx), Target, Target);
                break;
            }
        }
    }
}

/// <summary>Lets the owner move the unit again in the next preparation.</summary>
internal sealed class BreakStationaryNextRoundImpactEffect(Buff buff) : EffectBase(buff)
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        if (!Fight.BreakStationaryUnits.Contains(Target.UniqId))
        {
            Fight.BreakStationaryUnits.Add(Target.UniqId);
        }
    }
}

/// <summary>
/// Makes the unit give buffs to all <see cref="BuffContext.Targets"/>. The unit itself must not be among them. Nothing
/// happens if the buff has no context, as with buffs from battle cries or from talents cast by cooldown.
/// </summary>
internal sealed class ApplyBuffsToTargetsImpactEffect(ApplyBuffsToTargetsImpactEffectInfo info, Buff buff)
    : EffectBase(buff)
{
    private const string TargetAmongTargets = "/ApplyBuffsToTargetsImpactEffectInfo/ "
        + "Buff.Context.Targets has Target, use this buff only on Caster.";

    public override void Activate(int frame)
    {
        base.Activate(frame);
        foreach (var unit in Buff.Context?.Targets ?? [])
        {
            if (ReferenceEquals(unit, Target))
            {
                Fight.Events.Log(FightLogLevel.Error, TargetAmongTargets);
            }
            else
            {
                Fight.Talents.ApplyBuffs(info.Buffs, Buff.Context, Target, unit);
            }
        }
    }
}

/// <summary>
/// Makes the unit the caster's attack target, or the other way round. This affects talents that use the attack target,
/// but not the next attack, because the attacker chooses its target again before that.
/// </summary>
internal sealed class SetAttackTargetImpactEffect(SetAttackTargetImpactEffectInfo info, Buff buff)
    : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        if (info.SetTargetTypesType == SetAttackTargetImpactEffectInfo.SetTargetTypesE.CasterToTarget)
        {
            Target.AttackTarget = Caster;
        }
        else if (Caster is not null)
        {
            Caster.AttackTarget = Target;
        }
    }
}
