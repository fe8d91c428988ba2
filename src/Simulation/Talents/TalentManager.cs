using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>Decides when units cast their talents, and carries the casts out.</summary>
internal sealed partial class TalentManager(FightState fight)
{
    private readonly PendingCasts _pending = new();

    /// <summary>Triggers that are tried in this order in each frame in which a unit fights and can cast.</summary>
    public TriggersE[] SteadyTriggers { get; set; } = [TriggersE.ByCooldown, TriggersE.OnTick, TriggersE.StartMoving];

    /// <summary>
    /// Tries all talents of the caster that have this trigger. Returns true if at least one was cast.
    /// </summary>
    public bool TryCast(TriggersE trigger, BattleUnit caster, BuffContext? context)
    {
        if (!caster.HasTalent(trigger) || !caster.CanUseTalent(fight.Frame))
        {
            return false;
        }

        var cast = false;
        var talents = caster.Talents;
        for (var i = 0; i < talents.Count; i++)
        {
            cast |= trigger == talents[i].Trigger && TryCastInternal(talents[i], caster, context);
        }

        return cast;
    }

    /// <summary>Tries a single talent.</summary>
    public void TryCast(TalentDef talent, BattleUnit caster, BuffContext? context)
    {
        if (caster.CanUseTalent(fight.Frame))
        {
            TryCastInternal(talent, caster, context);
        }
    }

    /// <summary>Called once in each frame. Applies the casts that are due.</summary>
    public void RoundFrameTick() => _pending.Run(fight.Frame, this);

    /// <param name="buffIds">Ids of buff records. Unknown ids are skipped.</param>
    /// <param name="context">The event that led to the buffs.</param>
    /// <param name="results">
    /// Receives the buffs that the target has accepted. One that isn't stackable is still refused when it should start,
    /// if the target already has it.
    /// </param>
    public void ApplyBuffs(
        List<int> buffIds, BuffContext? context, BattleUnit? caster, BattleUnit target, List<Buff>? results = null)
    {
        foreach (var id in buffIds)
        {
            if (fight.Content.Buffs.TryGetValue(id, out var card) && ApplyBuff(card, context, caster, target) is { } buff)
            {
                results?.Add(buff);
            }
        }
    }

    public void ApplyBuffs(BuffDef[] buffs, BuffContext? context, BattleUnit? caster, BattleUnit target)
    {
        foreach (var buff in buffs)
        {
            ApplyBuff(buff, context, caster, target);
        }
    }

    public void ApplyStartBuffs(ReadOnlySpan<BattleUnit> units)
    {
        foreach (var unit in units)
        {
            ApplyBuffs(unit.Card.StartBuffs, null, unit, unit);
        }
    }

    /// <summary>
    /// Casts the talents of an adventure run's modifiers. They have no caster, so each target counts as the caster of
    /// its own buffs.
    /// </summary>
    public void ApplyModifiers(List<BattleUnit> units, IReadOnlyList<TalentDef> talents)
    {
        if (talents.Count == 0)
        {
            return;
        }

        foreach (var unit in units)
        {
            unit.SetState(BattleUnitStatesE.Modifiers, fight.Frame);
        }

        foreach (var talent in talents)
        {
            TryCastInternal(talent, null, null);
        }
    }

    public void AddTo(ref StateHasher hash) => _pending.AddTo(ref hash);

    /// <summary>Applies a cast whose effect was delayed.</summary>
    internal void ApplyLate(in PendingCast cast)
    {
        try
        {
            Apply(cast);
        }
        catch (Exception error)
        {
            fight.Faults.SwitchOff(cast.Talent, error);
        }
    }

    /// <summary>
    /// Applies a cast to those of its targets that are still valid. If the caster can't cast any more or too few
    /// targets are left, nothing is applied, and a living caster becomes idle.
    /// </summary>
    private void Apply(in PendingCast cast)
    {
        var (_, talent, caster, context, targets) = cast;
        var applied = false;
        if (fight.Targets.CheckCaster(talent, caster, context))
        {
            var valid = fight.Lists.Rent();
            foreach (var target in targets)
            {
                if (fight.Targets.CheckTarget(talent, caster ?? target, target, context))
                {
                    valid.Add(target);
                }
            }

            if (valid.Count > 0 && valid.Count >= talent.Conf.MinTargetCount)
            {
                fight.Events.TalentApplied(caster, talent, valid);
                for (var i = 0; i < valid.Count; i++)
                {
                    applied = true;
                    var applyToCaster = i == 0 || !talent.Conf.CasterBuffsOnce;
                    ApplyTalentToTarget(caster ?? valid[i], valid[i], talent, context, applyToCaster);
                }
            }

            fight.Lists.Return(valid);
        }

        if (!applied && caster is not null && caster.State != BattleUnitStatesE.Dead)
        {
            caster.SetState(BattleUnitStatesE.Idle, fight.Frame);
        }

        fight.Lists.Return(targets);
    }

    /// <summary>
    /// Tries to cast a talent. Returns false if a condition isn't met, there are no targets, or the talent is faulty.
    /// </summary>
    private bool TryCastInternal(TalentDef talent, BattleUnit? caster, BuffContext? context)
    {
        try
        {
            return !fight.Faults.IsOff(talent)
                && TalentTriggers.Check(talent.Trigger, talent, caster, context, fight.Frame)
                && TryFindTargetsAndCast(talent, caster, context);
        }
        catch (Exception error)
        {
            fight.Faults.SwitchOff(talent, error);
            return false;
        }
    }

    private bool TryFindTargetsAndCast(TalentDef talent, BattleUnit? caster, BuffContext? context)
    {
        if (fight.RunningBuff is { IsEndless: true })
        {
            // The chain of buffs is already at its limit, so drop the talent before searching for targets.
            fight.Faults.DropEndless(talent);
            return false;
        }

        if (!fight.Targets.CheckCaster(talent, caster, context))
        {
            return false;
        }

        var targets = fight.Lists.Rent();
        if (!fight.Targets.SetTalentTargets(talent, caster, context, targets))
        {
            fight.Lists.Return(targets);
            return false;
        }

        Cast(talent, caster, targets, context);
        return true;
    }

    private void Cast(TalentDef talent, BattleUnit? caster, List<BattleUnit> targets, BuffContext? context)
    {
        if (talent.Trigger == TriggersE.OnTick)
        {
            fight.Events.Log(
                FightLogLevel.Warning, "Obsolete! Don't use this trigger. Use ByCooldown or OnCollision.");
        }

        var frame = fight.Frame;
        if (caster is not null)
        {
            if (talent.CastFrames > 0)
            {
                if (talent.Trigger != TriggersE.BattleCry)
                {
                    caster.SetState(BattleUnitStatesE.Talent, frame);
                }

                caster.ActiveTalent = talent;
                caster.LastTalentFrame = frame + talent.CastFrames + 1;
            }

            caster.FindCooldown(talent)?.OnCast();
            CastPresentation.ShowCaster(fight, talent, caster);
        }

        CastPresentation.ShowTargets(fight, talent, targets);
        fight.Events.TalentCast(caster, talent, targets);
        var cast = new PendingCast(frame + talent.ApplyDelayFrames, talent, caster, context, targets);
        if (frame < cast.Frame)
        {
            _pending.Add(cast);
        }
        else
        {
            Apply(cast);
        }
    }

    private void ApplyTalentToTarget(
        BattleUnit caster, BattleUnit target, TalentDef talent, BuffContext? context, bool applyToCaster)
    {
        if (applyToCaster)
        {
            ApplyBuffs(talent.CasterBuffs, context, caster, caster);
        }

        ApplyBuffs(talent.TargetBuffs, context, caster, target);
    }

    private Buff? ApplyBuff(BuffDef card, BuffContext? context, BattleUnit? caster, BattleUnit target)
    {
        if (!card.CanBeApplied || fight.Faults.IsOff(card))
        {
            return null;
        }

        if (fight.RunningBuff is { IsEndless: true })
        {
            fight.Faults.DropEndless(card);
            return null;
        }

        var buff = new Buff(fight, card, context, caster);
        try
        {
            if (target.AddBuff(buff))
            {
                return buff;
            }

            buff.Release();
            return null;
        }
        catch (Exception error)
        {
            fight.Faults.SwitchOff(card, error);
            buff.Release();
            return null;
        }
    }
}
