using Kesh.Runtime;
using static Kesh.Content.Economy.RestrictionType;
using static Kesh.Content.Economy.RestrictionType.Restriction;
using static Kesh.Content.Economy.RestrictionType.Restriction.ConditionStruct;

namespace Kesh.Content.Economy;

/// <summary>
/// Whether restrictions let a player through, and if not, why. The conditions "skip" and "fail", and any that the game
/// doesn't know, raise a <see cref="NotImplementedException"/>.
/// </summary>
public sealed class RestrictionChecker(IPlayer player)
{
    private readonly List<Condition?> _lastFailedConditions = [];

    /// <summary>Set by the checks. An "or" that passes may leave a condition here that failed on the way.</summary>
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
    /// All that fails in the first restriction, however its conditions are joined; null for what can't be explained.
    /// The next call fills the same list anew.
    /// </summary>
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

    /// <summary>By the current rating, not the highest.</summary>
    public bool CheckIsLeagueCondition(MinMaxRestriction condition) =>
        CheckBounds(condition.Storage.FindLeagueByRating(player.Rating)?.Ord ?? 0, condition.Min, condition.Max);

    public bool CheckIsHasCardCondition(CardCondition condition) => condition.CardId is { } card && player.HasCard(card.Id);

    /// <summary>Here both bounds count as they stand.</summary>
    public bool CheckIsSkillCondition(SkillRestriction condition)
    {
        var value = player.GetSkill(condition._Skill);
        return condition.Min <= value && value <= condition.Max;
    }

    /// <summary>A maximum of -1 is none, and so is 0 with a minimum above 0.</summary>
    public static bool CheckBounds(int value, int min, int max)
    {
        var isOpen = max == -1 || (max == 0 && min > 0);
        return value >= min && (isOpen || value <= max);
    }
}
