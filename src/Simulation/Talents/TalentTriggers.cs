/*
 * Decides whether a talent's trigger condition holds, after TalentManager has ruled out faulty
 * talents and before it searches for targets. Triggers whose event is itself the condition pass at
 * once. Tick and buff-group triggers test the frame or the context, and the rest go to the private
 * overload, which reads the caster's state.
 */
using Kesh.Content.Battle.Talents;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Talents;

/// <summary>
/// Checks whether the conditions of a talent's trigger are met at this moment. For a talent with a cooldown, each check
/// also counts the cooldown down by one frame.
/// </summary>
internal static class TalentTriggers
{
    public static bool Check(TriggersE trigger, TalentDef talent, BattleUnit? caster, BuffContext? context, int frame)
    {
        // This must come before the switch, so that a talent that can't be cast doesn't advance
        // its cooldown.
        if (trigger != talent.Trigger || !talent.CanBeCast)
        {
            return false;
        }

        switch (trigger)
        {
            case TriggersE.PreFight:
            case TriggersE.BattleCry:
            case TriggersE.FightStart:
            case TriggersE.OnDamage:
            case TriggersE.OnHeal:
            case TriggersE.ColumnAlone:
            case TriggersE.OnDeathAttackTarget:
            case TriggersE.PreAttackImpact:
                return true;
            case TriggersE.OnTick:
                var multiple = ((OnTickTriggerInfo)talent.TriggerInfo!).MultipleFrame;
                // With a multiple of 5, frames 0, 5 and 10 pass. Zero can't be a divisor, so zero
                // and negative values fall back to SlowTickFrames.
                return frame % (multiple > 0 ? multiple : FightState.SlowTickFrames) == 0;
            case TriggersE.OnBuffGroupRemoved:
                return context?.BuffGroups is { } groups
                    && (talent.RemovedBuffGroup is not { } group || groups.AsSpan().Contains(group));
            default:
                // All other triggers need a caster, which talents of an adventure run's modifiers don't have.
                return caster is not null && Check(talent, caster, context);
        }
    }

    /// <summary>
    /// The type of TriggerInfo selects the test. An unlisted type throws, which makes TalentManager
    /// switch the talent off. For castle damage, EnemyCastle requires an interactor of the caster's
    /// own team; without the flag, it must be of another team.
    /// </summary>
    private static bool Check(TalentDef talent, BattleUnit caster, BuffContext? context) => talent.TriggerInfo switch
    {
        OnDamageEnemyTriggerInfo info =>
            info.AttackNumber < 1 || IsAttackNumber(caster.GetAttackNumber(caster.TriggerData.LastEnemy), info),
        ByCooldownTriggerInfo => caster.FindCooldown(talent) is { } cooldown && cooldown.Advance(),
        DamageEnemyOnRunTriggerInfo => caster.IsRunning,
        StartMovingTriggerInfo => caster.IsWalking,
        OnCollisionTriggerInfo => caster.NewCollisions.Count > 0,
        OnDeathTriggerInfo => caster.Hp <= 0,
        OnSubunitDeathTriggerInfo info => HasCount(info, caster.TriggerData.SubUnitDeathCount),
        OnStateChangedTriggerInfo info => StateLists.Match(info.InStates, caster.State)
            || StateLists.Match(info.OutStates, caster.TriggerData.LastState),
        OnCastleDamagedTriggerInfo info => context?.Interactor is { } interactor
            && info.EnemyCastle == (interactor.Team == caster.Team),
        _ => throw new InvalidOperationException($"No trigger condition for {talent.Trigger}"),
    };

    /// <summary>
    /// The caller accepts an AttackNumber below 1 beforehand, so the modulo can't divide by zero.
    /// With 3, Loop accepts 3, 6 and 9; otherwise, just 3 passes.
    /// </summary>
    private static bool IsAttackNumber(int number, OnDamageEnemyTriggerInfo info) =>
        info.Loop ? number % info.AttackNumber == 0 : number == info.AttackNumber;

    private static bool HasCount(OnSubunitDeathTriggerInfo info, int count)
    {
        foreach (var entry in info.Data)
        {
            // The count must match exactly: an entry of 2 doesn't accept 3.
            if (entry.Count == count)
            {
                return true;
            }
        }

        return false;
    }
}
