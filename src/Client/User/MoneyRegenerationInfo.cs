using Kesh.Content.Economy;
using R3;

namespace Kesh.Client.User;

/// <summary>How a currency refills by itself. Times are the minimum and the next amount is 0 while it is full.</summary>
public sealed class MoneyRegenerationInfo
{
    /// <summary>Start of the running refill, as the server told it.</summary>
    public ReactiveProperty<DateTime> StartTime { get; } = new(DateTime.MinValue);

    /// <summary>About when it will be full.</summary>
    public ReactiveProperty<DateTime> RecoveryFinishTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<DateTime> NextAppendTime { get; } = new(DateTime.MinValue);

    public ReactiveProperty<int> NextAppendValue { get; } = new(0);

    /// <summary>None until the server says that the currency refills.</summary>
    public MoneyType? MoneyType { get; set; }

    /// <summary>The amount that the server told last.</summary>
    public int ServerValue { get; set; }
}
