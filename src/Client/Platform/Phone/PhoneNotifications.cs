using Kesh.Client.Platform.Tolv;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The notifications that this phone will show. They are kept in memory only, because nothing could show them after the
/// game has ended.
/// </summary>
internal sealed class PhoneNotifications(TimeProvider clock)
{
    private readonly List<PhoneNotification> _pending = [];
    private IJavaObject? _listener;

    public IJavaObject Service => field ??= new JavaObject("TOLVNotificationCenterImpl")
    {
        ["setLocalDelegate"] = args => _listener = (IJavaObject?)args[0],
        ["setRemoteDelegate"] = static _ => null,
        ["enableNotifications"] = static _ => null,
        ["areNotificationsEnabled"] = static _ => true,
        ["createNotificationChannelGroup"] = static _ => null,
        ["createNotificationChannel"] = static _ => null,
        ["getAllLocalPushes"] = _ => PhoneList.Create([.. _pending]),
        ["removeLocalPush"] = args => _pending.RemoveAll(notification => notification.Id == (int)args[0]!),
        ["addLocalPush"] = args =>
        {
            _pending.Add((PhoneNotification)args[0]!);
            return null;
        },
    };

    public static IJavaObject Maker { get; } = new JavaObject("TOLVPushNotification")
    {
        ["create"] = static args => new PhoneNotification((string)args[0]!, (int)args[1]!, (long)args[2]!),
    };

    /// <summary>
    /// Removes the notification that has been due for the longest time, reports it to the game and returns it. Returns
    /// null if none is due.
    /// </summary>
    public PhoneNotification? TakeDue()
    {
        PhoneNotification? due = null;
        var latest = clock.GetUtcNow().ToUnixTimeSeconds();
        foreach (var notification in _pending)
        {
            if (notification.Due <= latest && (due == null || notification.Due < due.Due))
            {
                due = notification;
            }
        }

        if (due != null)
        {
            _pending.Remove(due);
            _listener?.Call("receivedNotification", due);
        }

        return due;
    }
}
