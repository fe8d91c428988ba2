namespace Kesh.Content.App;

/// <summary>A notification that reminds players of the game while they are away.</summary>
[DictionaryTemplate(34, "pushNotifications", "PushNotifications", "Пуши"), Titled, Localized]
public sealed partial class PushNotifications : ContentEntity
{
    [Required] public TypeE Type;
    public bool Enabled;
    [ByCode(nameof(PushChannels.ChannelId))] public partial PushChannels? Channel { get; }
    [Localized, Required] public string NotificationText;
    public string SmallIcon;
    public string AndroidLargeIconLeft;
    public string AndroidLargeIconRight;
    [Key("androidLargeIcon_b7")] public string AndroidLargeIconB7;
    public string IosIcon;
    public string Sound;
    [AtLeast(0)] public int SendingDelay;

    public enum TypeE
    {
        tokensRecovered = 0,
        dailyBonus = 1,
        returnLetter = 2,
        None = int.MaxValue,
    }
}

[DictionaryTemplate(32, "pushChannels", "PushChannels", "Пуши: каналы"), Titled]
public sealed partial class PushChannels : ContentEntity
{
    public string ChannelId;
}

[SettingsTemplate(54, "pushSettings")]
public sealed partial class PushSettings : ContentEntity
{
    [AtLeast(0)] public int MinPushQueueDelay;

    /// <summary>
    /// The hour of the morning at which the quiet hours end, in local time. They begin in the evening, at
    /// <see cref="DisablePushFrom"/>.
    /// </summary>
    [AtLeast(0), AtMost(24)] public int DisablePushTo;
    [AtLeast(0), AtMost(24)] public int DisablePushFrom;
}
