namespace Kesh.Content.Battle.Targeting;

/// <summary>A test on a unit. A test without conditions is always passed.</summary>
public sealed partial class Predicate : ContentEntity
{
    [Inline] public PredicateStruct Data;

    public sealed partial class PredicateStruct : ContentEntity
    {
        public List<PredicateConditionItem> Conditions;

        /// <summary>
        /// How the conditions are combined. <see cref="ConditionCheckTypesE.None"/> means the same as
        /// <see cref="ConditionCheckTypesE.And"/>.
        /// </summary>
        public ConditionCheckTypesE CheckType;

        public enum ConditionCheckTypesE
        {
            None = 0,
            And = 1,
            Or = 2,
        }
    }
}
