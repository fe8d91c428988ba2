using Kesh.Content.Economy;

namespace Kesh.Client.Records;

/// <summary>Finds out how many double tokens and battle pass points quests pay.</summary>
public static class QuestRecords
{
    /// <summary>
    /// Returns the double tokens and battle pass points that the quest gives. The list ends with the first reward in
    /// points, whose currency is given as <see cref="MoneyId.Token"/>.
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
