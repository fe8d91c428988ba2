/*
 * Turns one change of a currency into progress for targets about collecting or spending it.
 */
using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <param name="Amount">Negative if the money was spent.</param>
internal sealed record MoneyMoved(int Code, int Amount) : IDeed
{
    /// <summary>
    /// Spending targets negate the amount, so -50 gold adds 50; a collecting target gets -50, which
    /// is raised to 0 to keep its progress.
    /// </summary>
    public int Advance(TargetQuests target, int value) => value + Math.Max(0, (target.TargetTypesType, target.Data) switch
    {
        (TargetTypesE.COLLECTGOLD, _) when Code == (int)MoneyId.Gold => Amount,
        (TargetTypesE.SPENDGOLD, _) when Code == (int)MoneyId.Gold => -Amount,
        (TargetTypesE.COLLECTMONEY, StructMoney asked) when asked.ObjectId?.Code == Code => Amount,
        (TargetTypesE.SPENDMONEY, StructMoney asked) when asked.ObjectId?.Code == Code => -Amount,
        _ => 0,
    });
}
