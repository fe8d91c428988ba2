/*
 * Runs CreateLocalQueue on a fixed clock and compares the local sending times with those each case
 * expects. A case lists its due times as text, and Parse and Evening turn them into the seconds
 * from now that a notification is built with. The finished queue is turned back into text, so its
 * order is checked too.
 */
using System.Globalization;
using Kesh.Client.Platform.Notifications;
using Kesh.Content;
using Kesh.Content.App;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Platform;

public sealed class LocalNotificationsQueueTests
{
    /// <summary>
    /// Each time is the player's local time and begins with the day of the month. The game builds the queue on day 1 at
    /// 20:00.
    /// </summary>
    [Theory]
    [InlineData(22, 9, 3600, "1 23:10:00, 1 23:40:00, 2 09:30:00", "2 09:00:00.5, 2 10:00:00.5, 2 10:30:00")]
    [InlineData(22, 9, 60, "2 03:00:00, 1 21:59:59", "1 21:59:59, 2 09:00:00.5")]
    [InlineData(22, 9, 60, "1 22:00:00", "2 09:00:00.5")]
    [InlineData(22, 9, 60, "2 09:00:00", "2 09:00:00")]
    [InlineData(2, 5, 60, "2 03:00:00", "2 03:00:00")]
    [InlineData(0, 0, 60, "1 20:10:00, 1 20:10:10", "1 20:10:00, 1 20:11:10")]
    [InlineData(22, 9, 3600, "1 21:30:00, 1 21:40:00", "1 21:30:00, 2 09:00:00.5")]
    public void Notifications_keep_a_minimum_distance_and_arent_sent_at_night(int from, int to, int gap, string due, string sent)
    {
        var storage = new Storage();
        var settings = new PushSettings(storage, new Amf { ["disablePushFrom"] = from, ["disablePushTo"] = to, ["minPushQueueDelay"] = gap });
        var clock = new Evening();
        var template = new PushNotifications(storage, new Amf { ["sendingDelay"] = 5 });
        // The template's sendingDelay of 5 seconds is taken off here, because it is added again to
        // the sending time. For 23:10:00 that gives 11400 - 5 = 11395 seconds after 20:00.
        var planned = due.Split(", ").Select(time => new LocalNotificationInfo(template, (Parse(time) - Evening.Local).TotalSeconds - 5, clock));

        var queue = LocalNotificationsQueueBuilder.CreateLocalQueue(planned, settings);

        // A time on a whole second loses its ".0", while the half second after the end of the
        // night stays visible as ".5".
        Assert.Equal(sent,
            string.Join(", ", queue.Select(static info =>
                info.SendingTimeLocal.ToString("d HH:mm:ss.f", CultureInfo.InvariantCulture).Replace(".0", ""))));
        Assert.All(queue, static info => Assert.Equal(info.SendingTimeLocal, info.SendingTimeUtc + Evening.Offset));
    }

    private static DateTime Parse(string time) => DateTime.ParseExact($"2027 1 {time}", "yyyy M d HH:mm:ss", CultureInfo.InvariantCulture);

    /// <summary>
    /// The clock stands still at 20:00 local time, which is 17:00 UTC, so results don't depend on
    /// the machine's time or zone.
    /// </summary>
    private sealed class Evening : TimeProvider
    {
        public static readonly TimeSpan Offset = TimeSpan.FromHours(3);
        public static readonly DateTime Local = new(2027, 1, 1, 20, 0, 0);

        public override TimeZoneInfo LocalTimeZone { get; } = TimeZoneInfo.CreateCustomTimeZone("there", Offset, null, null);

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(Local, Offset).ToUniversalTime();
    }
}
