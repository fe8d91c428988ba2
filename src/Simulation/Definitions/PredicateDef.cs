using Kesh.Content.Battle.Targeting;
using Kesh.Content.Records;
using RelativeE = Kesh.Content.Battle.Targeting.RelativeCondition.RelativeConditionValueE;

namespace Kesh.Simulation.Definitions;

/// <summary>A test on a unit. Without conditions it passes.</summary>
internal sealed record PredicateDef(bool IsOr, ConditionDef[] Conditions)
{
    public static readonly PredicateDef Empty = new(false, []);

    /// <summary>Nobody but the caster himself can pass.</summary>
    public bool IsForCasterOnly { get; } = !IsOr
        && Conditions.Any(condition => condition is { Relative: RelativeE.Self, Invert: false });

    /// <summary>True: only the caster's own side can pass; false: only others.</summary>
    public bool? Side { get; } = IsOr
        ? null
        : Conditions.Where(condition => condition.Relative is RelativeE.Ally or RelativeE.Enemy)
            .Select(condition => (bool?)((condition.Relative == RelativeE.Ally) != condition.Invert))
            .FirstOrDefault();
}

/// <param name="Kind">What is tested.</param>
/// <param name="Record">The parameters; none for a condition that can't be tested and so never holds.</param>
/// <param name="Invert">The answer is turned round.</param>
internal sealed record ConditionDef(PredicateConditionItem.ConditionTypesE Kind, ContentEntity? Record, bool Invert)
{
    /// <summary>What the unit is to the caster, where that is tested: by far the most frequent test.</summary>
    public RelativeE Relative { get; } = (Record as RelativeCondition)?.Value ?? RelativeE.None;

    /// <summary>The group or card that the condition names, 0 when there is no such record.</summary>
    public int ReferenceId { get; init; }

    /// <summary>What the units of a "has units" condition must pass.</summary>
    public PredicateDef[] Predicates { get; init; } = [];
}
