using Kesh.Content.App;

namespace Kesh.Client.Platform.Notifications;

/// <summary>One notification and when it is to be sent.</summary>
/// <param name="template">Its texts and looks.</param>
/// <param name="delay">Seconds until what it tells of has happened; the template may want some more.</param>
/// <param name="clock">The device's own: players sleep by that one.</param>
public sealed class LocalNotificationInfo(PushNotifications template, double delay, TimeProvider clock)
{
    private readonly DateTimeOffset _now = clock.GetLocalNow();

    public PushNotifications Template => template;

    /// <summary>In seconds from the moment in which it was planned.</summary>
    public double SendingDelay { get; set; } = delay + template.SendingDelay;

    public DateTime SendingTimeLocal
    {
        get => _now.DateTime.AddSeconds(SendingDelay);
        set => SendingDelay = (value - _now.DateTime).TotalSeconds;
    }

    public DateTime SendingTimeUtc => _now.UtcDateTime.AddSeconds(SendingDelay);
}
