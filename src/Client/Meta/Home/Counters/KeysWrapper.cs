using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home.Counters;

/// <summary>
/// The number of keys that the player has earned today, without those that ignore the daily limit. It goes back to 0 at
/// midnight, UTC.
/// </summary>
public sealed class KeysWrapper : MoneyWrapper
{
    private readonly CompositeDisposable _today = [];

    public KeysWrapper(UserInfo userInfo, ServerTime time, FrameLoop loop)
        : this(userInfo, time, loop, new ReactiveProperty<int>(0))
    {
    }

    private KeysWrapper(UserInfo userInfo, ServerTime time, FrameLoop loop, ReactiveProperty<int> count)
        : base(count)
    {
        var midnight = time.UtcNow.Date.AddDays(1);
        if (userInfo.MoneyEarned.TryGetValue((int)MoneyId.Keys, out var earned) && earned.Time.IsToday(time))
        {
            _today.Add(earned.Count.Subscribe(value => count.Value = value));
            _today.Add(loop.Every(FramePhase.Update, () =>
            {
                if (time.UtcNow >= midnight)
                {
                    _today.Dispose();
                    count.Value = 0;
                }
            }));
        }
    }

    public override CurrencyType Currency => CurrencyType.Keys;

    public override void Dispose()
    {
        _today.Dispose();
        base.Dispose();
    }
}
