/*
 * Registers two console commands for local notifications. TellQueue writes the planned ones to the
 * console with their times in UTC and local time. Push plans a test notification and subscribes to
 * AppPausedChanged to plan it again; the subscription is kept in a static field, so that the next
 * push can end it. Times come from the clock in GameOptions.
 */
using System.Globalization;
using System.Text;
using Kesh.Client.Foundation;
using Kesh.Client.Platform.Notifications;
using Kesh.Client.Platform.Tolv.Notifications;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that list the planned notifications and send one as a test.</summary>
internal static class NotificationCommands
{
    private const string Test = "test";
    /// <summary>
    /// In seconds. The help text of the push command states the same number, so change both
    /// together.
    /// </summary>
    private const int Delay = 10;

    private static IDisposable? _planning;

    private static TimeProvider Clock => ConsoleCommands.Get<GameOptions>().Clock;

    public static void Register()
    {
        ConsoleCommands.Add("push", "add local push notification after 10 seconds", Push, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add(
            "log_notifications_queue", "log notifications queue in terminal", TellQueue, ConsoleCategory.Common, ConsoleSection.Tools);
    }

    private static void TellQueue()
    {
        var queue = ConsoleCommands.Get<NotificationController>().GetScheduledNotification();
        var text = new StringBuilder().Append(CultureInfo.InvariantCulture, $"Notifications queue: {queue.Count}\n");
        foreach (var notification in queue)
        {
            // FireDate has to be in UTC: the conversion throws for a DateTime of kind Local, and
            // the "u" format below adds a Z without converting anything.
            var local = TimeZoneInfo.ConvertTimeFromUtc(notification.FireDate, Clock.LocalTimeZone);
            text.Append(CultureInfo.InvariantCulture, $"ID: {notification.Identifier}, Title: {notification.Title}, Body: {notification.Body}, ")
                .Append(CultureInfo.InvariantCulture, $"FireTime: {notification.FireDate:u}, FireTimeLocal: {local:yyyy-MM-dd HH:mm:ss}\n");
        }

        ConsoleCommands.Tell(text.ToString());
        Streams.Raise(UiEvent.ShowNotification, "Done!");
        ScreenType.ConsoleLog.Open();
    }

    private static void Push()
    {
        // The group and the channel are created before the notification is added, because its
        // Android options refer to both by the same id.
        var center = TOLVNotificationCenter.getInstance();
        center.createNotificationChannelGroup(new(Test, Test));
        center.createNotificationChannel(new(Test, Test, Test, Test) { ShowLights = true, ShouldVibrate = true, Sound = "push_01" });
        var notification = TOLVNotification.Create("test title", "test body", 1, Clock.GetUtcNow().UtcDateTime.AddSeconds(Delay));
        // The options are added in a second step because the custom view repeats the title and
        // body of the notification that was just created. The subscription below captures the
        // finished copy, so what it adds again includes these options.
        notification = notification with
        {
            AndroidExtraOptions = new()
            {
                Icon = "icon_notify", ChannelId = Test, ChannelName = Test, ChannelGroupId = Test, ChannelGroupName = Test,
                CustomView = "custom_notification", CustomViewGroupCounter = "notification_counter",
                CustomViewTexts = new() { ["content_title"] = notification.Title, ["text"] = notification.Body },
                CustomViewImages = new()
                {
                    ["background"] = "push_bg", ["left_icon"] = "pushicon_coin", ["right_icon"] = "back_2", ["small_icon"] = "icon_notify",
                },
            },
        };
        center.addNotification(notification);

        // The game removes all planned notifications when the player leaves or returns. Add the test notification again
        // each time until it is due.
        _planning?.Dispose();
        _planning = Streams.Subscribe<bool>(UiEvent.AppPausedChanged, _ =>
        {
            // A push at 12:00:00 is due at 12:00:10. A pause at 12:00:04 adds it again; from
            // 12:00:10 on the handler does nothing, though it stays subscribed until the next
            // push.
            if (notification.FireDate > Clock.GetUtcNow().UtcDateTime)
            {
                center.addNotification(notification);
            }
        });
    }
}
