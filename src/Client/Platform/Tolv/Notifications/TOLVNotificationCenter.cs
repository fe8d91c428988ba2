namespace Kesh.Client.Platform.Tolv.Notifications;

/// <summary>Manages the notifications that the phone will show.</summary>
public abstract class TOLVNotificationCenter
{
    private static readonly ServiceInstance<TOLVNotificationCenter> Instance = new(static () => new TOLVNotificationCenterAndroid());

    /// <summary>Object that is notified on the main thread when a notification is shown or clicked.</summary>
    public ITOLVNotificationCenterDelegate? Delegate { get; set; }

    public static TOLVNotificationCenter getInstance() => Instance.Get();

    public abstract void enableTOLVNotifications(TOLVNotificationsType type = TOLVNotificationsType.All);

    /// <summary>Reports whether the phone allows notifications from the game.</summary>
    public abstract void isNotificationsEnabledWithCompletion(Action<bool> completion);

    public abstract void addNotification(TOLVNotification notification);

    public abstract void removeAllPendingNotifications();

    public abstract void createNotificationChannelGroup(TOLVNotificationChannelGroup group);

    public abstract void createNotificationChannel(TOLVNotificationChannel channel);
}

public enum TOLVNotificationsType { All = 1, Local = 2, Remote = 3 }

public interface ITOLVNotificationCenterDelegate
{
    void OnNotificationReceive(TOLVNotification notification);

    void OnNotificationClick(TOLVNotification notification);
}
