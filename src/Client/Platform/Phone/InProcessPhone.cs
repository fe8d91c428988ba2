using Kesh.Client.Platform.Tolv;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Simulates the services of an Android phone inside the game's process. Its parts replace the phone's Java classes.
/// </summary>
public sealed class InProcessPhone : IJavaBridge
{
    /// <summary>Android's API level. At this level, the phone itself reports the area that its camera covers.</summary>
    private const int SystemVersion = 34;

    private readonly Dictionary<string, IJavaObject> _services;

    /// <param name="own">Data that the phone itself stores.</param>
    /// <param name="game">The game's settings. They contain a second copy of the device's id.</param>
    /// <param name="country">Code of the country that is set in the player's system; may be empty.</param>
    /// <param name="shop">The products of the phone's store, and the player's weekly play money.</param>
    /// <param name="clock">
    /// Decides when notifications are due and when the player gets new play money for the phone's store.
    /// </param>
    /// <param name="network">
    /// Creates and finds accounts of Brennic, the publisher's sign-in service. If it is null, players can't sign in
    /// there.
    /// </param>
    public InProcessPhone(
        PersistentSettings own, PersistentSettings game, string country, PhoneShop shop, TimeProvider clock, PhoneNetwork? network = null)
    {
        var purse = new PhonePurse(own, shop, clock);
        var consent = new PhoneConsent(own);
        Notifications = new PhoneNotifications(clock);
        _services = new Dictionary<string, IJavaObject>
        {
            ["TOLVService"] = PhoneAnalytics.Service,
            ["TOLVOrbitra"] = PhoneAnalytics.Tracker,
            ["TOLVLog"] = PhoneAnalytics.Log,
            ["TOLVMetrics"] = PhoneAnalytics.Metrics,
            ["TOLVFirebaseAnalytics"] = PhoneAnalytics.Firebase,
            ["TOLVBilling"] = new PhoneStore(shop, purse).Service,
            ["TOLVBrennicBilling"] = new PhoneStore(shop, purse).Service,
            ["TOLVUsers"] = new PhoneUsers(own).Service,
            ["TOLVDevice"] = new PhoneDevice(own, game, country).Service,
            ["TOLVGDPR$TOLVGDPRFactory"] = consent.Agreement,
            ["coppa.TOLVCOPPA"] = consent.AgeGate,
            ["TOLVNotificationCenterImpl"] = Notifications.Service,
            ["TOLVPushNotification"] = PhoneNotifications.Maker,
            ["TOLVHaldenSupport"] = PhonePages.Support,
            ["showcase.TOLVShowcase"] = new PhonePages().Showcase,
        };
        if (network != null)
        {
            _services["brennic.TOLVBrennic"] = new PhoneBrennic(own, network).Service;
        }
    }

    public IJavaObject CurrentActivity { get; } = new JavaObject("android.app.Activity");

    internal PhoneNotifications Notifications { get; }

    public IJavaObject? GetStatic(string className, string field) => Find(className);

    public int? GetStaticInt(string className, string field) => field == "SDK_INT" ? SystemVersion : null;

    public object? CallStatic(string className, string method, params object?[] arguments) =>
        method is "getInstance" or "getTOLVGDPR" ? Find(className) : Find(className)?.Call(method, arguments);

    public IJavaObject New(string className, params object?[] arguments) => className switch
    {
        "android.os.Bundle" => PhoneBundle.Create(),
        "ru.vantel.tolvservice.TOLVBillingEntities$TOLVBankPurchaseRequest" => PhoneStore.CreateRequest(arguments),
        "ru.vantel.tolvservice.TOLVHaldenSupportDialog$Builder" => PhonePages.CreateDialog(arguments),
        "ru.vantel.tolvservice.TOLVPushNotification$TOLVPushNotificationChannelsGroup" or
            "ru.vantel.tolvservice.TOLVPushNotification$TOLVPushNotificationChannel" => new JavaObject(className),
        _ => throw new NotSupportedException($"The phone has no class {className}."),
    };

    /// <summary>Returns null if the phone doesn't have the service.</summary>
    private IJavaObject? Find(string className) => _services.GetValueOrDefault(className.Replace("ru.vantel.tolvservice.", ""));
}
