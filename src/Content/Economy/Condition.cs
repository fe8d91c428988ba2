using static Kesh.Content.Economy.RestrictionType.Restriction;
using static Kesh.Content.Economy.RestrictionType.Restriction.ConditionStruct;

namespace Kesh.Content.Economy;

/// <summary>A condition that a player doesn't meet.</summary>
public sealed record Condition(ConditionTypesE ConditionType, object? ConditionObject)
{
    /// <summary>Returns null for conditions on the time of registration or on the build number.</summary>
    public static Condition? Create(ConditionStruct condition) => condition.ConditionTypesType switch
    {
        ConditionTypesE.RegisterTime or ConditionTypesE.BuildNum => null,
        var kind => new Condition(kind, condition.Condition),
    };
}
