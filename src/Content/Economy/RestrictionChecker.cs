using Kesh.Runtime;
using static Kesh.Content.Economy.RestrictionType;
using static Kesh.Content.Economy.RestrictionType.Restriction;
using static Kesh.Content.Economy.RestrictionType.Restriction.ConditionStruct;

namespace Kesh.Content.Economy;

/// <summary>
/// Checks whether a player meets restrictions, and if not, why. Conditions on the time of registration or on the build
/// number always count as not met. The conditions "skip" and "fail", and unknown ones, throw a
/// <see cref="NotImplementedException"/>.
/// </summary>
public sealed class RestrictionChecker(IPlayer player)
{
    private readonly List<Condition?> _lastFailedConditions = [];

    /// <summary>
    /// A condition that the player didn't meet in the latest check. Use it only after a failed check. It can be null,
    /// because <see cref="Condition.Create"/> doesn't support all conditions.
    /// </summary>
    public Condition? FirstFailedCondition { get; set; }

    public bool IsSatisfied(IReadOnlyList<RestrictionType> restrictions)
    {
        foreach (var restriction in restrictions)
        {
            if (!IsSatisfied(restriction.Data))
            {
                return false;
            }
        }

        return true;
    }

    public bool IsSatisfied(Restriction restriction) => restriction.CheckType == ConditionCheckTypesE.or
        ? IsSatisfiedOrCondition(restriction)
        : IsSatisfiedAndCondition(restriction);

    public bool IsSatisfiedAndCondition(Restriction restriction)
    {
        foreach (var condition in restriction.Conditions)
        {
            if (!CheckCondition(condition))
            {
                FirstFailedCondition = Condition.Create(condition);
                return false;
            }
        }

        return true;
    }

    public bool IsSatisfiedOrCondition(Restriction restriction)
    {
        FirstFailedCondition = null;
        foreach (var condition in restriction.Conditions)
        {
            if (CheckCondition(condition))
            {
                return true;
            }

            FirstFailedCondition ??= Condition.Create(condition);
        }

        return false;
    }

    public Condition? GetFailedCondition(IReadOnlyList<RestrictionType> restrictions) =>
        IsSatisfied(restrictions) ? null : FirstFailedCondition;

    /// <summary>
    /// Returns the unmet conditions of the first restriction, even if meeting one would be enough. Other restrictions
    /// are ignored. An entry is null if <see cref="Condition.Create"/> returns null for the condition.
    /// </summary>
    /// <remarks>Every call returns the same list with new contents.</remarks>
    public IReadOnlyList<Condition?> GetAllFailedConditions(IReadOnlyList<RestrictionType> restrictions)
    {
        _lastFailedConditions.Clear();
        if (restrictions.Count > 0)
        {
            foreach (var condition in restrictions[0].Data.Conditions)
            {
                if (!CheckCondition(condition))
                {
                    _lastFailedConditions.Add(Condition.Create(condition));
                }
            }
        }

        return _lastFailedConditions;
    }

    public bool CheckCondition(ConditionStruct condition)
    {
        switch (condition.ConditionTypesType)
        {
            case ConditionTypesE.Skip:
                return CheckIsSkipCondition(condition.ConditionAsSkip);
            case ConditionTypesE.Fail:
                return CheckIsFailCondition(condition.ConditionAsFail);
            case ConditionTypesE.Money:
                return CheckMoneyCondition(condition.ConditionAsMoney!) ^ condition.Invert;
            case ConditionTypesE.League:
                return CheckIsLeagueCondition(condition.ConditionAsLeague!) ^ condition.Invert;
            case ConditionTypesE.HasCard:
                return CheckIsHasCardCondition(condition.ConditionAsHasCard!) ^ condition.Invert;
            case ConditionTypesE.Skill:
                return CheckIsSkillCondition(condition.ConditionAsSkill!) ^ condition.Invert;
            default:
                Log.Warning($"TODO: Not supported condition type{condition.Condition}");
                return false;
        }
    }

    public bool CheckIsSkipCondition(SkipRestriction? condition) =>
        throw new NotImplementedException($"The game can't check this condition: {condition?.ToString() ?? "of an unknown kind"}");

    public bool CheckIsFailCondition(FailRestriction? condition) =>
        throw new NotImplementedException($"The game can't check this condition: {condition}");

    public bool CheckMoneyCondition(MoneyRestriction condition) =>
        CheckBounds(player.GetMoney(condition._MoneyType), condition.Min, condition.Max);

    /// <summary>Uses the league of the player's current rating, not of their highest.</summary>
    public bool CheckIsLeagueCondition(MinMaxRestriction condition) =>
        CheckBounds(condition.Storage.FindLeagueByRating(player.Rating)?.Ord ?? 0, condition.Min, condition.Max);

    public bool CheckIsHasCardCondition(CardCondition condition) => condition.CardId is { } card && player.HasCard(card.Id);

    /// <summary>
    /// Whether the player's counter is within the limits. Unlike in <see cref="CheckBounds"/>, both limits always
    /// apply.
    /// </summary>
    public bool CheckIsSkillCondition(SkillRestriction condition)
    {
        var value = player.GetSkill(condition._Skill);
        return condition.Min <= value && value <= condition.Max;
    }

    /// <summary>
    /// Whether the value is between both limits. A maximum of -1 means no upper limit. So does a maximum of 0 if the
    /// minimum is above 0.
    /// </summary>
    public static bool CheckBounds(int value, int min, int max)
    {
        var isOpen = max == -1 || (max == 0 && min > 0);
        return value >= min && (isOpen || value <= max);
    }
}
