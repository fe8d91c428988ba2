/*
 * Translates a MoneyId to the CurrencyType of the same name through a switch; a value without its
 * own arm becomes Unknown instead of throwing.
 */
using Kesh.Content.Economy;

namespace Kesh.Client.App.Rewards;

public static class CurrencyTypeExt
{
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
}
