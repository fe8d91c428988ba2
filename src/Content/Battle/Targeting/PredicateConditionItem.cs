namespace Kesh.Content.Battle.Targeting;

public sealed partial class PredicateConditionItem : ContentEntity
{
    [Union("ConditionTypes"), Required]
    [Variant<RelativeCondition>("Relative")]
    [Variant<TypeCondition>("Type")]
    [Variant<BuffGroupCondition>("BuffGroup")]
    [Variant<MechanicGroupCondition>("MechanicGroup")]
    [Variant<UnitParityCondition>("UnitParity")]
    [Variant<UnitCountCondition>("UnitCount")]
    [Variant<BattleStateCondition>("BattleState")]
    [Variant<ChannelsStateCondition>("Channels")]
    [Variant<InteractorStateCondition>("Interactor")]
    [Variant<HasUnitsCondition>("HasUnits")]
    [Variant<AttackTypeCondition>("AttackType")]
    public ContentEntity? Condition;

    public bool Invert;
}

/// <summary>Tests how the unit is related to the caster.</summary>
public sealed partial class RelativeCondition : ContentEntity
{
    [Key("Value"), Required] public RelativeConditionValueE Value;

    public enum RelativeConditionValueE
    {
        None = 0,
        Self = 1,
        Same = 2,
        Ally = 3,
        Enemy = 4,
        Selfmate = 5,
        Teammate = 6,
        Mob = 7,
    }
}

public sealed partial class TypeCondition : ContentEntity
{
    [Key("Value"), Required, ParsedBy(typeof(CardTypeConstructor))] public CardType Value;
}

public sealed partial class BuffGroupCondition : ContentEntity
{
    [Required] public partial BuffGroup? Group { get; }
}

public sealed partial class MechanicGroupCondition : ContentEntity
{
    [Required] public partial CardMechanicGroup? Group { get; }
}

/// <summary>A condition that holds if the number of units with the card <see cref="Unit"/> is even.</summary>
public sealed partial class UnitParityCondition : ContentEntity
{
    [Required] public partial Cards? Unit { get; }
    public UnitConditionCheckTypeE CheckType;

    public enum UnitConditionCheckTypeE
    {
        None = 0,
        All = 1,
        Ally = 2,
        Enemy = 3,
    }
}

/// <summary>A condition that holds if exactly <see cref="Count"/> units have the card <see cref="Unit"/>.</summary>
public sealed partial class UnitCountCondition : ContentEntity
{
    [Required] public partial Cards? Unit { get; }
    public int Count;
    public UnitConditionCheckTypeE CheckType;

    public enum UnitConditionCheckTypeE
    {
        None = 0,
        All = 1,
        Ally = 2,
        Enemy = 3,
    }
}

public sealed partial class BattleStateCondition : ContentEntity
{
    public List<BattleUnitState> States;
}

public sealed partial class ChannelsStateCondition : ContentEntity
{
    public List<BattleUnitChannel> Enabled;
    public List<BattleUnitChannel> Disabled;
}

public sealed partial class InteractorStateCondition : ContentEntity;

/// <summary>
/// A condition that holds if at least <see cref="Count"/> units pass the filter and the predicates. If the count is 0,
/// one unit is enough.
/// </summary>
public sealed partial class HasUnitsCondition : ContentEntity
{
    public TargetFilters Filter;
    public TargetSorts Sort;
    public List<Predicate.PredicateStruct> Predicates;
    public int Count;
}

public sealed partial class AttackTypeCondition : ContentEntity
{
    public AttackTypeConditionAttackTypeE AttackType;

    public enum AttackTypeConditionAttackTypeE
    {
        None = 0,
        Melee = 1,
        Bullet = 2,
    }
}
