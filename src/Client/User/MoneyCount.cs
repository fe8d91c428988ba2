/*
 * Couples a currency with an observable amount, mostly converted from the content's money records.
 * Code and currency stay fixed, while Count can change. Discounted prices are rounded down: 99 at
 * 15 percent off is 84.15, which becomes 84.
 */
using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User;

/// <summary>An amount of one currency.</summary>
public sealed class MoneyCount(int code, MoneyType? moneyType, int count)
{
    /// <summary>
    /// Without a currency, the code falls back to 0.
    /// </summary>
    public MoneyCount(Money.MoneyStruct money)
        : this(money.MoneyType?.Code ?? 0, money.MoneyType, money.Money)
    {
    }

    public int Code { get; } = code;

    public MoneyType? MoneyType { get; } = moneyType;

    /// <summary>
    /// Subscribers are notified only when the assigned amount differs from the current one.
    /// </summary>
    public ReactiveProperty<int> Count { get; } = new(count);

    public static MoneyCount CreateFromServerMoneyCount(Money money) => new(money.Data);

    public static MoneyCount CreateFromServerMoneyCount(Bonus.BonusMoney money) =>
        new(money.MoneyType?.Code ?? 0, money.MoneyType, money.Money);

    /// <param name="discount">Discount in percent.</param>
    public static List<MoneyCount> CreateFromServerMoneyCounts(IEnumerable<Money> prices, float discount) =>
    [
        .. prices.Select(price => new MoneyCount(
            price.Data.MoneyType?.Code ?? 0, price.Data.MoneyType, (int)MathF.Floor((1f - (discount / 100f)) * price.Data.Money))),
    ];

    public override string ToString() => $"{MoneyType?.Title}[{Code}] : {Count.Value}";
}
