/*
 * Schedules and cancels local notifications through the phone's Java classes, and passes the
 * phone's notification events back to the game. The constructor registers one listener whose
 * handlers go through Tell, which parses the event's JSON and queues a call to Delegate on the
 * main thread. In the other direction, addNotification builds a Java notification, sets its
 * properties and only then hands it to the Java centre. If that centre couldn't be obtained, _java
 * is null: calls on it do nothing, and notifications are reported as disabled.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Core.Time;

namespace Kesh.Client.Platform.Tolv.Notifications;

internal sealed class TOLVNotificationCenterAndroid : TOLVNotificationCenter
{
    /// <summary>
    /// Prefix of the Java class names used here. A $ in such a name separates a nested class from
    /// the class around it.
    /// </summary>
    private const string Package = "ru.vantel.tolvservice";

    /// <summary>Hides the text of the notification while the phone is locked.</summary>
    private const int VisibilityPrivate = 0;

    /// <summary>
    /// Set before the constructor's body runs, which already needs it. It belongs to the bridge
    /// that is current now; ServiceInstance makes a new centre when the bridge is replaced.
    /// </summary>
    private readonly IJavaObject? _java =
        JavaBridge.Current.CallStatic($"{Package}.TOLVNotificationCenterImpl", "getInstance") as IJavaObject;

    public TOLVNotificationCenterAndroid()
    {
        // The same listener serves local and remote notifications, so the game can't tell from the
        // call which kind arrived.
        var listener = new JavaObject($"{Package}.TOLVPushNotificationHandler$TOLVPushNotificationExDelegate")
        {
            ["receivedNotification"] = args => Tell(args[0], static (game, notification) => game.OnNotificationReceive(notification)),
            ["clickOnNotification"] = args => Tell(args[0], static (game, notification) => game.OnNotificationClick(notification)),
        };
        _java?.Call("setLocalDelegate", listener);
        _java?.Call("setRemoteDelegate", listener);
    }

    private static IJavaObject Activity => JavaBridge.Current.CurrentActivity;

    /// <summary>
    /// The phone receives the enum's number, for example 1 for All, so the members' values must not
    /// change.
    /// </summary>
    public override void enableTOLVNotifications(TOLVNotificationsType type) => _java?.Call("enableNotifications", (int)type);

    /// <summary>
    /// Calls completion before returning. A null or non-Boolean answer counts as false.
    /// </summary>
    public override void isNotificationsEnabledWithCompletion(Action<bool> completion) =>
        completion(_java?.Call("areNotificationsEnabled", Activity) is true);

    public override void addNotification(TOLVNotification notification)
    {
        // Create stores id 7 as the text "7", and ToNumber turns it back into 7 here. Identifiers
        // that aren't integers all become 0, so they can't be told apart by number. If the phone
        // returns no Java object, nothing is scheduled and the caller isn't told.
        if (JavaBridge.Current.CallStatic(
            $"{Package}.TOLVPushNotification", "create", notification.Body, ToNumber(notification.Identifier),
            notification.FireDate.GetUnixTimeStampUtc()) is not IJavaObject java)
        {
            return;
        }

        var look = notification.AndroidExtraOptions;
        Set("setTitle", notification.Title);
        Set("setSound", notification.Sound);
        Set("setIcon", look.Icon);
        Set("setChannelId", look.ChannelId);
        Set("setChannelName", look.ChannelName);
        Set("setChannelGroupId", look.ChannelGroupId);
        Set("setChannelGroupName", look.ChannelGroupName);
        java.Call("setVisibility", VisibilityPrivate);
        // Sent even when there are no entries, as the text "{}".
        java.Call("setDeveloperPayload", JsonSerializer.Serialize(notification.DeveloperPayload));
        // The texts, images and counter name elements of the custom layout, so they are sent only
        // if a layout is named, and after it.
        if (look.CustomView.Length > 0)
        {
            java.Call("setCustomViewByName", Activity, look.CustomView);
            foreach (var (element, text) in look.CustomViewTexts)
            {
                java.Call("setCustomViewTextString", Activity, element, text);
            }

            foreach (var (element, image) in look.CustomViewImages)
            {
                java.Call("setCustomViewImage", Activity, element, image);
            }

            Set("setCustomGroupCounterName", look.CustomViewGroupCounter);
        }

        // Comes after all the setters, so that the centre is given a fully described notification.
        _java?.Call("addLocalPush", java);

        // Skips empty texts, so options that the game left at "" don't overwrite what the Java
        // object already has.
        void Set(string method, string value)
        {
            if (value.Length > 0)
            {
                java.Call(method, value);
            }
        }
    }

    public override void removeAllPendingNotifications()
    {
        // The last ToList copies the items before any is removed. TOLVHelper.ToList reads size and
        // get(i) step by step, so if the Java list shrank during the loop, removing item 0 of
        // three would move the second to index 0 while the loop went on with index 1.
        foreach (var pending in TOLVHelper.ToList(_java?.Call("getAllLocalPushes")).OfType<IJavaObject>().ToList())
        {
            _java?.Call("removeLocalPush", pending.Call("getId"));
        }
    }

    public override void createNotificationChannelGroup(TOLVNotificationChannelGroup group) => _java?.Call(
        "createNotificationChannelGroup", Activity,
        JavaBridge.Current.New($"{Package}.TOLVPushNotification$TOLVPushNotificationChannelsGroup", group.Id, group.Name));

    /// <summary>
    /// An empty Sound is sent as null, and the importance as its number, such as 3 for DEFAULT.
    /// </summary>
    public override void createNotificationChannel(TOLVNotificationChannel channel) => _java?.Call(
        "createNotificationChannel", Activity,
        JavaBridge.Current.New(
            $"{Package}.TOLVPushNotification$TOLVPushNotificationChannel", channel.Id, channel.Group, channel.Name,
            channel.Sound.Length > 0 ? channel.Sound : null, channel.Description, channel.ShowLights, channel.ShouldVibrate,
            (int)channel.Importance));

    /// <summary>Returns 0 if the text isn't a number.</summary>
    private static int ToNumber(string identifier) =>
        int.TryParse(identifier, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var id) ? id : 0;

    /// <summary>
    /// Parses the event on the calling thread and queues only the delegate's call. Returns null
    /// because the listener's handlers must return a value.
    /// </summary>
    private object? Tell(object? java, Action<ITOLVNotificationCenterDelegate, TOLVNotification> call)
    {
        if (java is IJavaObject told && JsonNode.Parse(told.Text("asJsonString")) is { } said)
        {
            // Interpolation turns a JSON number 7 into "7" and a missing title into "". It also
            // lets the payload be either a JSON object or a string that contains one. FireDate and
            // AndroidExtraOptions aren't read from the event and keep their defaults.
            var notification = new TOLVNotification
            {
                Identifier = $"{said["id"]}", Title = $"{said["title"]}", Body = $"{said["message"]}",
                DeveloperPayload = JsonSerializer.Deserialize<Dictionary<string, string>>($"{said["payload"]}") ?? [],
            };
            TOLVDoOnMainThread.Execute(() =>
            {
                // Read only when the queued action runs, so the delegate set at that time gets the
                // event; without one, the event is dropped.
                if (Delegate is { } game)
                {
                    call(game, notification);
                }
            });
        }

        return null;
    }
}
