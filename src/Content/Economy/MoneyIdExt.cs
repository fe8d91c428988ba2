/*
 * Turns a currency's numeric code into a MoneyId by a plain cast.
 */
namespace Kesh.Content.Economy;

public static class MoneyIdExt
{
    /// <summary>
    /// An undefined code such as 9 yields (MoneyId)9, not Unknown.
    /// </summary>
    public static MoneyId GetMoneyId(int code) => (MoneyId)code;
}
