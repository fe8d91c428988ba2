using R3;

namespace Kesh.Client.User;

/// <summary>How much the player has earned on one day of a currency that has a daily limit.</summary>
public sealed class MoneyEarnedInfo
{
    public ReactiveProperty<int> Count { get; } = new(0);

    /// <summary>The day to which the amount belongs.</summary>
    public DateTime Time { get; set; }
}
