using static Kesh.Content.Economy.RestrictionType.Restriction;
using static Kesh.Content.Economy.RestrictionType.Restriction.ConditionStruct;

namespace Kesh.Content.Economy;

/// <summary>A condition that a player doesn't meet, for screens that say so.</summary>
public sealed record Condition(ConditionTypesE ConditionType, object? ConditionObject)
{
    /// <summary>Nothing for the kinds that no screen can explain.</summary>
    public static Condition? Create(ConditionStruct condition) => condition.ConditionTypesType switch
    {
        ConditionTypesE.RegisterTime or ConditionTypesE.BuildNum => null,
        var kind => new Condition(kind, condition.Condition),
    };
}
