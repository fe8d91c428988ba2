using Kesh.Client.User;
using Kesh.Content.App;
using Kesh.Content.Economy;
using Kesh.Core.Time;

namespace Kesh.Client.Platform.Notifications;

/// <summary>Finds out which notifications the player should get while they are away.</summary>
public sealed class LocalNotificationsProvider(UserInfo userInfo, ServerTime serverTime, TimeProvider clock)
{
    /// <summary>Returns the notifications, in the order of their templates.</summary>
    public IEnumerable<LocalNotificationInfo> GetNotifications()
    {
        var now = serverTime.UtcNow;
        foreach (var template in userInfo.Storage.PushNotifications.Values.Where(static template => template.Enabled))
        {
            if (FindDue(template.Type, now) is { } due)
            {
                yield return new LocalNotificationInfo(template, Math.Ceiling((due - now).TotalSeconds), clock);
            }
        }
    }

    private DateTime? FindDue(PushNotifications.TypeE type, DateTime now) => type switch
    {
        PushNotifications.TypeE.returnLetter => now,
        PushNotifications.TypeE.tokensRecovered =>
            userInfo.MoneyRegeneration.TryGetValue((int)MoneyId.Token, out var refill) && refill.RecoveryFinishTime.Value is var full && full > now
                ? full
                : null,
        PushNotifications.TypeE.dailyBonus when userInfo.IsHardTutorialComplete => FindNextBonus(now),
        _ => null,
    };

    /// <summary>
    /// Returns the time at which the next daily bonus is available. A new bonus becomes available at each midnight of
    /// the server's clock.
    /// </summary>
    private DateTime FindNextBonus(DateTime now)
    {
        var (taken, day) = (userInfo.DailyRewardsTime.Value, now.Date);
        return taken <= day ? now : day.AddDays(Math.Ceiling((taken - day).TotalDays));
    }
}
