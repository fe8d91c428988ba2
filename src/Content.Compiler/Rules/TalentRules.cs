/*
 * Looks for settings in talents and buffs that would have no effect or an unexpected one. Check
 * passes each talent and buff to CheckParts, which walks the record and everything nested in it,
 * and Fault turns a single part into a sentence, or null if nothing is wrong.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Content.Battle.Talents;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Finds talents and buffs that wouldn't do what their author expects.</summary>
internal static class TalentRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var talent in storage.CardTalents.Values)
        {
            // Equal values pass: with a duration of 5, a delay of 5 is fine and 6 is reported.
            report.That(talent.CastApplyDelay <= talent.CastDuration, talent,
                "\"castApplyDelay\" is longer than \"castDuration\": the talent would never be cast");
            CheckParts(talent, storage, report);
        }

        foreach (var buff in storage.CardBuffs.Values)
        {
            CheckParts(buff, storage, report);
        }
    }

    private static void CheckParts(object record, Storage storage, RuleReport report)
    {
        foreach (var part in report.Records.Within(record))
        {
            if (Fault(part, storage) is { } fault)
            {
                // Reported at the nested part, so the message points to its own place in the file
                // if the author wrote one.
                report.That(false, part, fault);
            }
        }
    }

    /// <summary>
    /// The first matching arm wins, so a part gets at most one message: attached talents with both
    /// triggers are reported for "byCooldown" only. Damage is reported only if all three numbers
    /// are 0.
    /// </summary>
    private static string? Fault(object part, Storage storage) => part switch
    {
        OnTickTriggerInfo => "The trigger \"onTick\" is obsolete: use \"byCooldown\" or \"onCollision\"",
        OnStateChangedTriggerInfo => "Nothing ever sets off the trigger \"onStateChanged\"",
        DeactChessTurnInfo or DeactAutoInfo => "There is no rule for this deactivation: the buff could not be put on",
        AttachTalentsEffectInfo attach when Attaches<ByCooldownTriggerInfo>(attach, storage) =>
            "Units never cast attached talents with the trigger \"byCooldown\"",
        AttachTalentsEffectInfo attach when Attaches<OnCollisionTriggerInfo>(attach, storage) =>
            "Units never cast attached talents with the trigger \"onCollision\", unless their own card has a talent with this trigger, too",
        NothingEffectInfo => "The effect \"nothing\" can't be built: leave it out",
        DamageImpactEffectInfo { DamagePercent: 0, HpPercent: 0, Value: 0 }
            or KindedDamageImpactEffectInfo { DamagePercent: 0, HpPercent: 0, Value: 0 } =>
            "Damage that sums up to 0 kills: use \"killImpact\" where that is meant",
        DamageAoeImpactEffectInfo { DamagePercent: 0, HpPercent: 0, Value: 0 } => "This damage sums up to 0",
        _ => null,
    };

    /// <summary>
    /// An id without a talent gives null, which matches no trigger, so it isn't reported here.
    /// </summary>
    private static bool Attaches<T>(AttachTalentsEffectInfo attach, Storage storage) =>
        attach.Talents.Any(id => storage.CardTalents.GetValueOrDefault(id)?.Conf.Trigger is T);
}
