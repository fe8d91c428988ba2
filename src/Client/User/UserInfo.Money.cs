using Kesh.Content.Economy;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.User;

/// <content>Currencies, counters, and what follows from them.</content>
public sealed partial class UserInfo
{
    /// <summary>A currency that the content doesn't have is ignored, here and below.</summary>
    public void AddMoney(MoneyCount money)
    {
        if (Money.TryGetValue(money.Code, out var amount))
        {
            amount.Value += money.Count.Value;
        }
    }

    /// <summary>Never goes below 0.</summary>
    public void SpendMoney(MoneyCount money)
    {
        if (Money.TryGetValue(money.Code, out var amount))
        {
            amount.Value = Math.Max(0, amount.Value - money.Count.Value);
        }
    }

    public bool IsMoneyEnough(Money price) =>
        Money.TryGetValue(price.Data.MoneyType?.Code ?? 0, out var amount) && amount.Value >= price.Data.Money;

    /// <summary>What is missing.</summary>
    public int GetNotEnoughMoney(int moneyId, int requestedValue) =>
        Money.TryGetValue(moneyId, out var amount) ? Math.Max(0, requestedValue - amount.Value) : 0;

    /// <summary>A counter that wasn't there begins with 0.</summary>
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

    /// <summary>The experience that the castle's level takes.</summary>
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
