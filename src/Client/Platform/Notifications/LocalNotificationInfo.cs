using Kesh.Content.App;

namespace Kesh.Client.Platform.Notifications;

/// <summary>A planned notification.</summary>
/// <param name="delay">
/// Time until the event that the notification is about, in seconds. The template can add a further delay.
/// </param>
/// <param name="clock">The device's clock, because quiet hours depend on the player's local time.</param>
public sealed class LocalNotificationInfo(PushNotifications template, double delay, TimeProvider clock)
{
    private readonly DateTimeOffset _now = clock.GetLocalNow();

    public PushNotifications Template => template;

    /// <summary>Time from planning the notification to sending it, in seconds.</summary>
    public double SendingDelay { get; set; } = delay + template.SendingDelay;

    public DateTime SendingTimeLocal
    {
        get => _now.DateTime.AddSeconds(SendingDelay);
        set => SendingDelay = (value - _now.DateTime).TotalSeconds;
    }

    public DateTime SendingTimeUtc => _now.UtcDateTime.AddSeconds(SendingDelay);
}
