/*
 * Looks at every condition among the records and applies three rules: something must be able to
 * check it, a condition for the server must not stand in the bank, and its bounds must let
 * somebody through. Check collects the bank's conditions first, then judges each condition, with
 * IsEmpty deciding about the bounds.
 */
using Kesh.Content.Economy;
using static Kesh.Content.Economy.RestrictionType.Restriction;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds conditions that no player can meet. They could silently hide an offer or a quest from everybody.
/// </summary>
internal static class ConditionRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        var inBank = storage.MobileBankItems.Values.SelectMany(static item => item.Conditions.Data)
            .SelectMany(static restriction => restriction.Data.Conditions).ToHashSet();
        foreach (var condition in report.Records.All.OfType<ConditionStruct>())
        {
            // A RegisterTime without a mode doesn't count as a condition for the server.
            var isForServer = condition.ConditionIsBuildNum || condition.Condition is RegisterTime { Mode: not null };
            report.That(isForServer || condition.Condition is MoneyRestriction or CardCondition or SkillRestriction or MinMaxRestriction,
                condition, $"Nothing can check the condition \"{condition.ConditionTypesChoice}\": nobody would ever meet it");
            report.That(!isForServer || !inBank.Contains(condition), condition,
                $"Only the server can check \"{condition.ConditionTypesChoice}\", but the game itself chooses what its bank shows: nobody would see this");
            report.That(!IsEmpty(condition, storage), condition, "Nobody can meet this condition: see its bounds");
        }
    }

    /// <summary>
    /// The arm for leagues must precede the general one for MinMaxRestriction, since the first
    /// match wins. It tries every league, flipping the result if inverted, and reports nothing when
    /// there are no leagues. The other ranges try one value, the smallest that is neither negative
    /// nor below "min": 5 for 5, but 0 for -3. Inverting a condition turns an impossible range into
    /// one that everybody meets, so inverted ranges pass.
    /// </summary>
    private static bool IsEmpty(ConditionStruct condition, Storage storage) => condition.Condition switch
    {
        MinMaxRestriction { Min: var min, Max: var max } when condition.ConditionIsLeague =>
            storage.Leagues.Count > 0 && !storage.Leagues.Values.Any(league => RestrictionChecker.CheckBounds(league.Ord, min, max) ^ condition.Invert),
        MoneyRestriction { Min: var min, Max: var max } => !condition.Invert && !RestrictionChecker.CheckBounds(Math.Max(0, min), min, max),
        MinMaxRestriction { Min: var min, Max: var max } => !condition.Invert && !RestrictionChecker.CheckBounds(Math.Max(0, min), min, max),
        RegisterTime { Mode: RegisterTimeModePeriod period } => !condition.Invert && period.EndTs <= period.StartTs,
        RegisterTime { Mode: RegisterTimeModeElapsed elapsed } => condition.Invert && elapsed.Diff <= 0,
        SkillRestriction { Min: var min, Max: var max } => !condition.Invert && min > max,
        _ => false,
    };
}
