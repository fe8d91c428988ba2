using Kesh.Content.Economy;

namespace Kesh.Client.Records;

/// <summary>Finds out what quests pay.</summary>
public static class QuestRecords
{
    /// <summary>
    /// The tokens and double tokens that the quest pays. Points of the battle pass count as tokens; if there are any,
    /// they come last.
    /// </summary>
    public static IEnumerable<QuestPay> GetPay(this Quest quest)
    {
        foreach (var element in quest.BonusId?.Elements ?? [])
        {
            switch (element.Data?.Data)
            {
                case Bonus.BonusSkill { Skill.Code: Skill.BattlePassScores } points:
                    yield return new QuestPay(element.Data, MoneyId.Token, points.Value);
                    yield break;
                case Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.DoubleToken } money:
                    yield return new QuestPay(element.Data, MoneyId.DoubleToken, money.Money);
                    break;
            }
        }
    }

    public readonly record struct QuestPay(Bonus Reward, MoneyId Money, int Count);
}
