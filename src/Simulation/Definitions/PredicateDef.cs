using Kesh.Content.Battle.Targeting;
using Kesh.Content.Records;

namespace Kesh.Simulation.Definitions;

/// <summary>A test on a unit. Without conditions it passes.</summary>
internal sealed record PredicateDef(bool IsOr, ConditionDef[] Conditions)
{
    public static readonly PredicateDef Empty = new(false, []);
}

/// <param name="Kind">What is tested.</param>
/// <param name="Record">The parameters; none for a condition that can't be tested and so never holds.</param>
/// <param name="Invert">The answer is turned round.</param>
internal sealed record ConditionDef(PredicateConditionItem.ConditionTypesE Kind, ContentEntity? Record, bool Invert)
{
    /// <summary>The group or card that the condition names, 0 when there is no such record.</summary>
    public int ReferenceId { get; init; }

    /// <summary>What the units of a "has units" condition must pass.</summary>
    public PredicateDef[] Predicates { get; init; } = [];
}
