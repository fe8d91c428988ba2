using Kesh.Core.Amf3;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User;

/// <summary>More reward of the next fight for a video, some times a day.</summary>
public abstract class FightVideoBonus(UserInfo userInfo)
{
    private readonly ReactiveProperty<int> _counter = new(0);
    private readonly ReactiveProperty<DateTime> _lastResetTime = new(DateTime.MinValue);
    private readonly ReactiveProperty<bool> _bonusIsActive = new(false);

    /// <summary>Videos used today.</summary>
    public ReadOnlyReactiveProperty<int> Counter => _counter;

    /// <summary>It waits for the next fight.</summary>
    public ReadOnlyReactiveProperty<bool> BonusIsActive => _bonusIsActive;

    protected UserInfo UserInfo => userInfo;

    protected abstract string CounterKey { get; }

    protected abstract string LastResetTimeKey { get; }

    protected abstract string BonusIsActiveKey { get; }

    protected abstract int VideoDailyLimit { get; }

    /// <summary>Takes what the server's data has of it.</summary>
    public void Parse(Amf amf)
    {
        if (amf.TryGetInt(CounterKey, out var counter))
        {
            _counter.Value = counter;
        }

        if (amf.ContainsKey(LastResetTimeKey))
        {
            _lastResetTime.Value = DateTimeUtils.CreateFromUnixTime(amf.GetDouble(LastResetTimeKey));
        }

        if (amf.ContainsKey(BonusIsActiveKey))
        {
            _bonusIsActive.Value = amf.GetBool(BonusIsActiveKey);
        }
    }

    public void Forget() => (_counter.Value, _lastResetTime.Value, _bonusIsActive.Value) = (0, DateTime.MinValue, false);

    public bool HasAttempts() => _counter.Value < VideoDailyLimit;

    /// <summary>A video was watched.</summary>
    public void MarkAsActive()
    {
        _counter.Value++;
        _bonusIsActive.Value = true;
    }

    /// <summary>A new day brings new videos.</summary>
    public void Check()
    {
        if (_lastResetTime.Value.IsYesterdayOrLater(userInfo.Time))
        {
            _lastResetTime.Value = userInfo.Time.UtcNow;
            _counter.Value = 0;
        }
    }
}

public sealed class DuelVideoBonus(UserInfo userInfo) : FightVideoBonus(userInfo)
{
    protected override string CounterKey => "pvpVideoCounter";

    protected override string LastResetTimeKey => "pvpTimeLastResetVideoCounter";

    protected override string BonusIsActiveKey => "pvpVideoBonusIsActive";

    protected override int VideoDailyLimit => UserInfo.Storage.VideoSettings.PvpVideoDailyLimit;
}

public sealed class AdventureVideoBonus(UserInfo userInfo) : FightVideoBonus(userInfo)
{
    protected override string CounterKey => "adventureVideoCounter";

    protected override string LastResetTimeKey => "adventureTimeResetVideo";

    protected override string BonusIsActiveKey => "adventureVideoBonusIsActive";

    protected override int VideoDailyLimit => UserInfo.Storage.VideoSettings.AdventureVideoDailyLimit;
}
