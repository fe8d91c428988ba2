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
    private readonly KeysOfToday _keys;

    public KeysWrapper(UserInfo userInfo, ServerTime time, FrameLoop loop)
        : this(new KeysOfToday(userInfo, time, loop))
    {
    }

    private KeysWrapper(KeysOfToday keys)
        : base(keys.Count) => _keys = keys;

    public override CurrencyType Currency => CurrencyType.Keys;

    public override void Dispose()
    {
        _keys.Dispose();
        base.Dispose();
    }

    private sealed class KeysOfToday : IDisposable
    {
        private readonly CompositeDisposable _disposable = [];
        private readonly ServerTime _time;
        private readonly DateTime _midnight;

        public KeysOfToday(UserInfo userInfo, ServerTime time, FrameLoop loop)
        {
            _time = time;
            _midnight = time.UtcNow.Date.AddDays(1);
            if (userInfo.MoneyEarned.TryGetValue((int)MoneyId.Keys, out var earned) && earned.Time.IsToday(time))
            {
                _disposable.Add(earned.Count.Subscribe(count => Count.Value = count));
                _disposable.Add(loop.Every(FramePhase.Update, EndDay));
            }
        }

        public ReactiveProperty<int> Count { get; } = new(0);

        public void Dispose() => _disposable.Dispose();

        private void EndDay()
        {
            if (_time.UtcNow >= _midnight)
            {
                Dispose();
                Count.Value = 0;
            }
        }
    }
}
