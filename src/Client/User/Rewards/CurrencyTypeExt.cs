using Kesh.Content.Economy;

namespace Kesh.Client.User.Rewards;

public static class CurrencyTypeExt
{
    /// <summary>
    /// Returns the matching kind of reward, or <see cref="CurrencyType.Unknown"/> if icons of this currency can't fly
    /// to a counter.
    /// </summary>
    public static CurrencyType ConvertToCurrencyType(this MoneyId id) => id switch
    {
        MoneyId.Gems => CurrencyType.Gems,
        MoneyId.Gold => CurrencyType.Gold,
        MoneyId.Token => CurrencyType.Token,
        MoneyId.Keys => CurrencyType.Keys,
        MoneyId.EventPoints => CurrencyType.EventPoints,
        MoneyId.DoubleToken => CurrencyType.DoubleToken,
        _ => CurrencyType.Unknown,
    };

    public static CurrencyType GetCurrencyType(this Bonus.BonusMoney money) =>
        MoneyIdExt.GetMoneyId(money.MoneyType?.Code ?? 0).ConvertToCurrencyType();
}
