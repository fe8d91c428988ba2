using Kesh.Client.Foundation;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Platform.Tolv.Notifications;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Notifications;

/// <summary>
/// Plans notifications for the time while the player is away, and removes them when the player returns. Their texts
/// come from the content, and <see cref="LocalNotificationsProvider"/> decides when each type is due.
/// </summary>
public sealed class NotificationController(UserNotificationManager manager, LocalNotificationsProvider provider, AppContext appContext)
    : IInitializable, IStorageUser, ITOLVNotificationCenterDelegate, IDisposable
{
    private const string DefaultChannel = "DefaultChannel";

    private readonly CompositeDisposable _disposable = [];
    private Storage? _storage;
    private ushort _lastId;
    private bool _isAway;

    private static TOLVNotificationCenter Center => TOLVNotificationCenter.getInstance();

    public void Initialize() => Streams.AddRange(
        _disposable,
        appContext.IsFirstLoading.Subscribe(OnFirstLoading),
        Streams.Subscribe<bool>(UiEvent.AppPausedChanged, OnPaused),
        Streams.Subscribe<bool>(UiEvent.UserNotificationEnableChanged, isEnabled =>
        {
            if (isEnabled && _storage != null && !manager.SystemNotificationsAreEnabled.Value)
            {
                TOLVDevice.getInstance().openSystemSettingsOfApplication();
            }
        }));

    public void SetStorage(Storage storage)
    {
        _storage = storage;
        Center.Delegate = this;
        Center.enableTOLVNotifications();
        if (!_isAway)
        {
            // Remove the planned notifications only if the player is here. The game can also reload in the background,
            // and then the player should still get them.
            Center.removeAllPendingNotifications();
        }

        CheckNotificationsEnabled();
    }

    /// <summary>
    /// Plans the notifications once more, because a real phone would still show them after the game has ended.
    /// </summary>
    public void Dispose()
    {
        ScheduleNotifications();
        _disposable.Dispose();
    }

    /// <summary>Returns the notifications that would be planned if the player left now.</summary>
    public List<TOLVNotification> GetScheduledNotification() => _storage == null || !manager.AreShown
        ? []
        : LocalNotificationsQueueBuilder.CreateLocalQueue(provider.GetNotifications(), _storage.PushSettings).ConvertAll(Create);

    void ITOLVNotificationCenterDelegate.OnNotificationReceive(TOLVNotification notification) =>
        Log.Info($"#push# NotificationController onReceive id: {notification.Identifier}");

    void ITOLVNotificationCenterDelegate.OnNotificationClick(TOLVNotification notification)
    {
        // A click on a notification already brings the game to the front, so there is nothing left to do.
    }

    /// <summary>
    /// Plans the notifications if the player left while the game was loading for the first time, because the data for
    /// them may have been missing then.
    /// </summary>
    private void OnFirstLoading(bool isLoading)
    {
        if (!isLoading && _isAway)
        {
            ScheduleNotifications();
        }
    }

    private void OnPaused(bool isPaused)
    {
        _isAway = isPaused;
        if (isPaused)
        {
            ScheduleNotifications();
        }
        else
        {
            Center.removeAllPendingNotifications();
            CheckNotificationsEnabled();
        }
    }

    private void ScheduleNotifications()
    {
        Center.removeAllPendingNotifications();
        foreach (var notification in GetScheduledNotification())
        {
            Log.Info($"#push# AddNotification {notification}");
            var look = notification.AndroidExtraOptions;
            Center.createNotificationChannelGroup(new(look.ChannelGroupId, look.ChannelGroupName));
            Center.createNotificationChannel(new(look.ChannelId, look.ChannelGroupId, look.ChannelName, look.ChannelName)
            {
                ShowLights = true, ShouldVibrate = true, Sound = notification.Sound,
            });
            Center.addNotification(notification);
        }
    }

    private void CheckNotificationsEnabled() =>
        Center.isNotificationsEnabledWithCompletion(isEnabled => manager.SystemNotificationsAreEnabled.Value = isEnabled);

    private TOLVNotification Create(LocalNotificationInfo info)
    {
        var (template, type) = (info.Template, $"{info.Template.Type}");
        var channel = template.Channel?.ChannelId ?? DefaultChannel;
        var look = new TOLVNotificationExtraOptionsAndroid
        {
            ChannelId = channel, ChannelName = channel, ChannelGroupId = type, ChannelGroupName = type, Icon = template.SmallIcon,
        };
        return TOLVNotification.Create(
            template.Title, template.NotificationText, ((int)template.Type << 16) | ++_lastId, info.SendingTimeUtc) with
        {
            Sound = template.Sound,
            AndroidExtraOptions = template.AndroidLargeIconB7.Length == 0 ? look : look with
            {
                CustomView = "custom_notification",
                CustomViewTexts = new() { ["content_title"] = template.Title, ["text"] = template.NotificationText },
                CustomViewImages = new()
                {
                    ["background"] = template.AndroidLargeIconB7, ["left_icon"] = template.AndroidLargeIconLeft,
                    ["right_icon"] = template.AndroidLargeIconRight, ["small_icon"] = template.SmallIcon,
                },
                CustomViewGroupCounter = "notification_counter",
            },
            DeveloperPayload = new()
            {
                ["background"] = template.AndroidLargeIconB7, ["icon"] = template.AndroidLargeIconLeft, ["type"] = type,
            },
        };
    }
}
