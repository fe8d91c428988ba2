/*
 * Indexes wrappers by the currency they report; if two report the same one, the later replaces the
 * earlier, and Get returns null for a currency without a wrapper.
 */
using Kesh.Client.User.Rewards;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>The shown amounts of money by currency.</summary>
public sealed class WrappersContainer
{
    private readonly Dictionary<CurrencyType, MoneyWrapper> _wrappers = [];

    public WrappersContainer(IEnumerable<MoneyWrapper> wrappers)
    {
        foreach (var wrapper in wrappers)
        {
            _wrappers[wrapper.Currency] = wrapper;
        }
    }

    public MoneyWrapper? Get(CurrencyType type) => _wrappers.GetValueOrDefault(type);
}
