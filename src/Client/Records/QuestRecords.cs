using Kesh.Content.Economy;

namespace Kesh.Client.Records;

/// <summary>Finds out how many double tokens and battle pass points quests pay.</summary>
public static class QuestRecords
{
    /// <summary>
    /// Returns the quest's rewards in double tokens and in points of the battle pass. The points have
    /// <see cref="MoneyId.Token"/> as their currency. Rewards that come after the points are left out.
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
