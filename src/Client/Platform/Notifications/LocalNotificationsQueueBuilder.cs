using Kesh.Content.App;

namespace Kesh.Client.Platform.Notifications;

/// <summary>
/// Plans the times of notifications. Postpones those that are due at night or too soon after the previous one.
/// </summary>
public static class LocalNotificationsQueueBuilder
{
    /// <summary>
    /// Time between the end of the quiet hours and a notification that was postponed because of them. Without this
    /// margin, the phone's rounding could move the notification back into the quiet hours.
    /// </summary>
    private static readonly TimeSpan NewNotificationDateOffset = TimeSpan.FromMilliseconds(500);

    /// <param name="notifications">The notifications, in any order.</param>
    /// <param name="settings">
    /// Contains the quiet hours, and the time by which a notification is postponed if it would follow the previous one
    /// too soon.
    /// </param>
    /// <returns>The notifications with their new times, in the order of their original times.</returns>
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

    /// <summary>
    /// Moves a notification to the next morning if it is due in the quiet hours. Quiet hours that begin and end on the
    /// same day are ignored.
    /// </summary>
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
