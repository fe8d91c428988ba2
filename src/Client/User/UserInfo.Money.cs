using Kesh.Content.Economy;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User;

/// <content>Currencies and counters, and rules that depend on them.</content>
public sealed partial class UserInfo
{
    /// <summary>Adds money. Does nothing if the content doesn't have the currency.</summary>
    public void AddMoney(MoneyCount money)
    {
        if (Money.TryGetValue(money.Code, out var amount))
        {
            amount.Value += money.Count.Value;
        }
    }

    /// <summary>Takes money from the player, but leaves at least 0.</summary>
    public void SpendMoney(MoneyCount money)
    {
        if (Money.TryGetValue(money.Code, out var amount))
        {
            amount.Value = Math.Max(0, amount.Value - money.Count.Value);
        }
    }

    public bool IsMoneyEnough(Money price) =>
        Money.TryGetValue(price.Data.MoneyType?.Code ?? 0, out var amount) && amount.Value >= price.Data.Money;

    /// <summary>The amount that the player lacks; 0 if they have enough or if the currency is unknown.</summary>
    public int GetNotEnoughMoney(int moneyId, int requestedValue) =>
        Money.TryGetValue(moneyId, out var amount) ? Math.Max(0, requestedValue - amount.Value) : 0;

    /// <summary>
    /// Passes on how much the player lacks for a price, at once and whenever their money changes. Once they have
    /// enough, nothing is passed on any more, because their money also changes when they pay.
    /// </summary>
    public IDisposable FollowMissing(Money price, Action<int> show)
    {
        var code = price.Data.MoneyType?.Code ?? 0;
        if (!Money.TryGetValue(code, out var money))
        {
            show(0);
            return Disposable.Empty;
        }

        return money.Select(_ => GetNotEnoughMoney(code, price.Data.Money)).TakeUntil(static missing => missing == 0).Subscribe(show);
    }

    /// <summary>
    /// Returns the player's counter with this code. If there is none yet, it is created with the value 0.
    /// </summary>
    public ReactiveProperty<int> GetSkill(string code)
    {
        if (!Skills.TryGetValue(code, out var skill))
        {
            Skills[code] = skill = new(0);
        }

        return skill;
    }

    public int GetEarnedKeysToday() =>
        MoneyEarned.TryGetValue((int)MoneyId.Keys, out var earned) && earned.Time.IsToday(time) ? earned.Count.Value : 0;

    public bool CanSendVideoErrorStat() =>
        (time.UtcNow - LastVideoErrorStatSentTime).TotalSeconds >= Storage.StatSettings.QlikVideoErrorsStatCooldown;

    public bool CanUpdatePings() => IsHardTutorialComplete
        && (time.UtcNow - LastPingsUpdateTime).TotalSeconds >= Storage.MatchSettings.PhotonPingsUpdateCooldown;

    /// <summary>Experience needed to get from the castle's level to the next one; 0 at the highest level.</summary>
    public int GetCastleLevelCapExperience()
    {
        var experience = 0;
        foreach (var level in Storage.CastleSettings.Levels)
        {
            experience = level.Exp;
            if (level.Level >= CastleLevel.Value)
            {
                break;
            }
        }

        return experience;
    }

    public bool MaxCastleLevelReached() => Storage.CastleSettings.Levels is [.., var last] && CastleLevel.Value >= last.Level;
}
