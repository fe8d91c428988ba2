using Kesh.Content.Economy;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Content.Compiler.Rules;

/// <summary>What nobody meets is offered to nobody, without a word.</summary>
internal static class ConditionRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var condition in report.Records.All.OfType<ConditionStruct>())
        {
            report.That(condition.Condition is MoneyRestriction or CardCondition or SkillRestriction or MinMaxRestriction && !condition.ConditionIsBuildNum,
                condition, $"Nothing can check the condition \"{condition.ConditionTypesChoice}\": nobody would ever meet it");
            report.That(!IsEmpty(condition, storage), condition, "Nobody can meet this condition: see its \"min\" and \"max\"");
        }
    }

    private static bool IsEmpty(ConditionStruct condition, Storage storage) => condition.Condition switch
    {
        MinMaxRestriction { Min: var min, Max: var max } when condition.ConditionIsLeague =>
            storage.Leagues.Count > 0 && !storage.Leagues.Values.Any(league => RestrictionChecker.CheckBounds(league.Ord, min, max) ^ condition.Invert),
        MoneyRestriction { Min: var min, Max: var max } => !condition.Invert && !RestrictionChecker.CheckBounds(Math.Max(0, min), min, max),
        SkillRestriction { Min: var min, Max: var max } => !condition.Invert && min > max,
        _ => false,
    };
}
