/*
 * Carries the settings for starting the publisher's services, which TolvManager fills in and
 * ToBundle turns into a bundle of named values. The bundle leaves out AppId and AppSecret, so code
 * that needs them must read them from the record.
 */
namespace Kesh.Client.Platform.Tolv;

public sealed record TOLVServiceParams(string AppId, string AppSecret)
{
    public bool Debug { get; init; }

    public bool TestDevice { get; init; }

    public bool CrashReports { get; init; }

    public bool Locations { get; init; }

    public bool UseBrennicBillingOnly { get; init; }

    public string PushNotifications { get; init; } = "";

    public bool LocalPushNotificationsEnabled { get; init; }

    public string PushIcon { get; init; } = "";

    public string PushLargeIcon { get; init; } = "";

    public string BillingType { get; init; } = "google";

    /// <summary>
    /// Some keys differ from their property's name: LocalPushNotificationsEnabled becomes
    /// "localPushNotifications" and BillingType becomes "billing". Renaming a property must leave
    /// its key alone.
    /// </summary>
    internal TOLVAndroidBundle ToBundle() => TOLVHelper.ToBundle(new Dictionary<string, object?>
    {
        ["debug"] = Debug,
        ["testDevice"] = TestDevice,
        ["crashReports"] = CrashReports,
        ["locations"] = Locations,
        ["useBrennicBillingOnly"] = UseBrennicBillingOnly,
        ["pushNotifications"] = PushNotifications,
        ["localPushNotifications"] = LocalPushNotificationsEnabled,
        ["pushIcon"] = PushIcon,
        ["pushLargeIcon"] = PushLargeIcon,
        ["billing"] = BillingType,
    });
}
