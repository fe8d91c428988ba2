using Kesh.Content.App;

namespace Kesh.Client.Platform.Notifications;

/// <summary>Lets players sleep, and doesn't tell them everything at once.</summary>
public static class LocalNotificationsQueueBuilder
{
    /// <summary>So that it comes in the morning, however the phone rounds.</summary>
    private static readonly TimeSpan NewNotificationDateOffset = TimeSpan.FromMilliseconds(500);

    /// <param name="notifications">In any order.</param>
    /// <param name="settings">The quiet hours, and the seconds between two notifications.</param>
    /// <returns>In the order in which they were due before the quiet hours moved some.</returns>
    public static List<LocalNotificationInfo> CreateLocalQueue(IEnumerable<LocalNotificationInfo> notifications, PushSettings settings)
    {
        var queue = notifications.OrderBy(static notification => notification.SendingDelay).ToList();
        for (var i = 0; i < queue.Count; i++)
        {
            LeaveQuietHours(queue[i], settings);
            if (i > 0 && queue[i].SendingDelay - queue[i - 1].SendingDelay < settings.MinPushQueueDelay)
            {
                queue[i].SendingDelay += settings.MinPushQueueDelay;
                LeaveQuietHours(queue[i], settings);
            }
        }

        return queue;
    }

    /// <summary>Only a night can be quiet: hours that don't pass midnight are none.</summary>
    private static void LeaveQuietHours(LocalNotificationInfo notification, PushSettings settings)
    {
        var (time, from, to) = (notification.SendingTimeLocal, settings.DisablePushFrom, settings.DisablePushTo);
        if (to < from && (time.Hour < to || time.Hour >= from))
        {
            var morning = time.Hour < to ? time.Date : time.Date.AddDays(1);
            notification.SendingTimeLocal = morning.AddHours(to) + NewNotificationDateOffset;
        }
    }
}
