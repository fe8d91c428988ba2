using Kesh.Content.Battle.Targeting;
using Kesh.Content.Records;
using RelativeE = Kesh.Content.Battle.Targeting.RelativeCondition.RelativeConditionValueE;

namespace Kesh.Simulation.Definitions;

/// <summary>A test that a unit passes or fails. Without conditions, every unit passes.</summary>
internal sealed record PredicateDef(bool IsOr, ConditionDef[] Conditions)
{
    public static readonly PredicateDef Empty = new(false, []);

    /// <summary>Returns whether all units of the card fail because of the groups to which it belongs.</summary>
    public bool Excludes(CardDef card)
    {
        foreach (var condition in Conditions)
        {
            if (!IsOr && condition is { Kind: PredicateConditionItem.ConditionTypesE.MechanicGroup, Invert: true }
                && card.MechanicGroups.AsSpan().Contains(condition.ReferenceId))
            {
                return true;
            }
        }

        return false;
    }
}

/// <param name="Record">The parameters; null for a condition that can't be tested and therefore never holds.</param>
/// <param name="Invert">Whether the result is inverted.</param>
internal sealed record ConditionDef(PredicateConditionItem.ConditionTypesE Kind, ContentEntity? Record, bool Invert)
{
    /// <summary>
    /// The relation to the caster that is tested; <see cref="RelativeE.None"/> if the condition tests something else.
    /// It is stored here because this is by far the most frequent test.
    /// </summary>
    public RelativeE Relative { get; } = (Record as RelativeCondition)?.Value ?? RelativeE.None;

    /// <summary>Id of the group or card that the condition names; 0 if there is no such record.</summary>
    public int ReferenceId { get; init; }

    /// <summary>Predicates that a unit must pass to count for a "has units" condition.</summary>
    public PredicateDef[] Predicates { get; init; } = [];
}
