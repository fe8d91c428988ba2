using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User;

/// <summary>
/// How a currency refills over time. While no refill is due, <see cref="NextAppendValue"/> is 0, and
/// <see cref="NextAppendTime"/> and <see cref="RecoveryFinishTime"/> are <see cref="DateTime.MinValue"/>.
/// </summary>
public sealed class MoneyRegenerationInfo
{
    /// <summary>Time from which the server counts the periods of the refill.</summary>
    public ReactiveProperty<DateTime> StartTime { get; } = new(DateTime.MinValue);

    /// <summary>Approximate time at which the player will have the maximum.</summary>
    public ReactiveProperty<DateTime> RecoveryFinishTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> NextAppendTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> NextAppendValue { get; } = new(0);

    /// <summary>The currency; null until the server has reported a refill.</summary>
    public MoneyType? MoneyType { get; set; }

    /// <summary>The amount that the server last reported.</summary>
    public int ServerValue { get; set; }
}
