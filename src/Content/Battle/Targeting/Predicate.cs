namespace Kesh.Content.Battle.Targeting;

/// <summary>A test on a unit. Without conditions it passes.</summary>
public sealed partial class Predicate : ContentEntity
{
    [Inline] public PredicateStruct Data;

    public sealed partial class PredicateStruct : ContentEntity
    {
        public List<PredicateConditionItem> Conditions;

        /// <summary>How the conditions are joined; none is "and".</summary>
        public ConditionCheckTypesE CheckType;

        public enum ConditionCheckTypesE
        {
            None = 0,
            And = 1,
            Or = 2,
        }
    }
}
