using R3;

namespace Kesh.Client.User;

/// <summary>The amount of a currency that counts towards its daily limit.</summary>
public sealed class MoneyEarnedInfo
{
    public ReactiveProperty<int> Count { get; } = new(0);

    /// <summary>The day to which the amount belongs.</summary>
    public DateTime Time { get; set; }
}
