using R3;

namespace Kesh.Client.User;

/// <summary>The amount that the player earned on one day of a currency with a daily limit.</summary>
public sealed class MoneyEarnedInfo
{
    public ReactiveProperty<int> Count { get; } = new(0);

    /// <summary>The day to which the amount belongs.</summary>
    public DateTime Time { get; set; }
}
