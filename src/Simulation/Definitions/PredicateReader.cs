/*
 * Converts predicates to PredicateDef objects, going down into the nested predicates of "has
 * units" conditions. FindFault decides for each condition whether it can be tested, and faults at
 * any depth go to the same optional callback.
 */
using Kesh.Content.Battle.Targeting;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// Resolves the predicates of the content. A condition that can't be tested is reported and never holds.
/// </summary>
internal static class PredicateReader
{
    public static PredicateDef[] Read(List<Predicate> predicates, Action<string>? fault = null) =>
        predicates.Count == 0 ? [] : [.. predicates.Select(predicate => Read(predicate.Data, fault))];

    /// <summary>
    /// A predicate without conditions becomes the shared Empty, whatever its check type. Any check
    /// type other than Or counts as "and".
    /// </summary>
    public static PredicateDef Read(Predicate.PredicateStruct predicate, Action<string>? fault = null) =>
        predicate.Conditions.Count == 0
            ? PredicateDef.Empty
            : new(
                predicate.CheckType == Predicate.PredicateStruct.ConditionCheckTypesE.Or,
                [.. predicate.Conditions.Select(item => Read(item, fault))]);

    private static ConditionDef Read(PredicateConditionItem item, Action<string>? fault)
    {
        if (FindFault(item) is { } text)
        {
            fault?.Invoke(text);
            // Invert is false here even if the item asks for inversion; otherwise a condition that
            // never holds would turn into one that always does.
            return new(item.ConditionTypesType, null, false);
        }

        // Kinds of condition that name no group or card get the reference id 0, as do those whose
        // record is missing.
        return new(item.ConditionTypesType, item.Condition, item.Invert)
        {
            ReferenceId = item.Condition switch
            {
                BuffGroupCondition condition => condition.Group?.Id ?? 0,
                MechanicGroupCondition condition => condition.Group?.Id ?? 0,
                UnitParityCondition condition => condition.Unit?.Id ?? 0,
                UnitCountCondition condition => condition.Unit?.Id ?? 0,
                _ => 0,
            },
            Predicates = item.Condition is HasUnitsCondition units
                ? [.. units.Predicates.Select(predicate => Read(predicate, fault))]
                : [],
        };
    }

    /// <summary>
    /// Returns the text to report, or null if the condition can be tested. Only missing parameters
    /// and the value None count as faults.
    /// </summary>
    private static string? FindFault(PredicateConditionItem item) => item.Condition switch
    {
        null => $"Condition {item.ConditionTypesChoice} is not supported.",
        RelativeCondition { Value: RelativeCondition.RelativeConditionValueE.None } none =>
            $"Relative Condition Value {none.Value} is not supported.",
        UnitParityCondition { CheckType: UnitParityCondition.UnitConditionCheckTypeE.None } none =>
            $"UnitParity Condition CheckType {none.CheckType} is not supported.",
        UnitCountCondition { CheckType: UnitCountCondition.UnitConditionCheckTypeE.None } none =>
            $"UnitCount Condition CheckType {none.CheckType} is not supported.",
        _ => null,
    };
}
