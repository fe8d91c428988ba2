using R3;

namespace Kesh.Client.User;

/// <summary>What the player earned of a currency that is limited by the day.</summary>
public sealed class MoneyEarnedInfo
{
    public ReactiveProperty<int> Count { get; } = new(0);

    /// <summary>The day of the count.</summary>
    public DateTime Time { get; set; }
}
