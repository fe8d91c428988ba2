using Kesh.Core.Amf3;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User;

/// <summary>
/// An extra reward for the next battle of one type, such as a duel. Players get it for watching a video, a limited
/// number of times a day.
/// </summary>
public abstract class FightVideoBonus(UserInfo userInfo)
{
    private readonly ReactiveProperty<int> _counter = new(0);
    private readonly ReactiveProperty<DateTime> _lastResetTime = new(DateTime.MinValue);
    private readonly ReactiveProperty<bool> _bonusIsActive = new(false);

    /// <summary>Number of watched videos that count towards the daily limit.</summary>
    public ReadOnlyReactiveProperty<int> Counter => _counter;

    /// <summary>Whether the player has watched a video but hasn't received the extra reward yet.</summary>
    public ReadOnlyReactiveProperty<bool> BonusIsActive => _bonusIsActive;

    protected UserInfo UserInfo => userInfo;

    protected abstract string CounterKey { get; }

    protected abstract string LastResetTimeKey { get; }

    protected abstract string BonusIsActiveKey { get; }

    protected abstract int VideoDailyLimit { get; }

    /// <summary>Reads the bonus from the server's data. Missing values stay as they are.</summary>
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

    /// <summary>Called when the player has watched a video.</summary>
    public void MarkAsActive()
    {
        _counter.Value++;
        _bonusIsActive.Value = true;
    }

    /// <summary>Resets the number of videos if a new day has begun.</summary>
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
