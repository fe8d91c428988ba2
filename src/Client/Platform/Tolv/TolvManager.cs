using System.Globalization;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Starts the publisher's services and tells them who plays.</summary>
public sealed class TolvManager(DB facts) : IDisposable
{
    private readonly TaskCompletionSource<TolvDeviceInfo> _initialized = new();
    private IDisposable? _userInfoSubscription;

    /// <summary>Task that ends when the device's data is known for the first time.</summary>
    public Task WhenTolvInitialized => _initialized.Task;

    /// <summary>
    /// Starts the publisher's services and reads the device's id and country. Called at each start and reload; the
    /// player's id is then reported again, even if it hasn't changed.
    /// </summary>
    public async Task<TolvDeviceInfo> InitTolv(UserInfo user)
    {
        _userInfoSubscription?.Dispose();
        user.Id.Value = 0;
        _userInfoSubscription = user.Id.Subscribe(OnUserIdChanged);
        TOLVService.getInstance().initWithParams(static _ => { }, CreateParams(), CreateExternalParams());
        TOLVHaldenSupport.getInstance().WidgetTheme = TOLVBrennicSupportWidgetTheme.DeviceTheme;

        var id = new TaskCompletionSource<string>();
        TOLVDevice.getInstance().getOpenUDID(text => id.TrySetResult(text));
        var openUdid = await id.Task;
        var country = new TaskCompletionSource<string>();
        TOLVDevice.getInstance().GetGeoIpInfo((info, _) => country.TrySetResult(info?.Country ?? ""));
        var device = new TolvDeviceInfo(openUdid, await country.Task);
        _initialized.TrySetResult(device);
        return device;
    }

    /// <summary>Corrects the player's id in the publisher's services, without reporting a login.</summary>
    public static void UpdateErrorCid(int id) => Try("correct the player's number", () =>
    {
        var (users, text) = (TOLVUsers.getInstance(), id.ToString(CultureInfo.InvariantCulture));
        if (users.getCurrentUser()?.UserId != text)
        {
            users.setUserId(text);
        }
    });

    public TOLVUser? GetCurrentUser()
    {
        try
        {
            return TOLVUsers.getInstance().getCurrentUser();
        }
        catch (Exception)
        {
            Log.Info("[tolv] CurrentUser is null");
            return null;
        }
    }

    /// <summary>
    /// Reports a new player to the publisher's services. Called if the services know another player on this device, or
    /// none yet.
    /// </summary>
    public void RegisterNewUser(string id) => Try("register the player", () =>
    {
        TOLVUsers.getInstance().setUserId(id);
        TOLVOrbitra.getInstance().trackRegistrationEvent();
    });

    public void AuthorizeUser(string id) => Try("report the login", () =>
    {
        TOLVUsers.getInstance().setUserId(id);
        TOLVOrbitra.getInstance().trackLoginEvent();
        Streams.Raise(SyncEvent.UserAuthorized);
    });

    public void Dispose() => _userInfoSubscription?.Dispose();

    private static void Try(string what, Action call)
    {
        try
        {
            call();
        }
        catch (Exception error)
        {
            Log.Error($"[tolv] Can't {what}", error);
        }
    }

    private void OnUserIdChanged(int id)
    {
        if (id < 1)
        {
            return;
        }

        var text = id.ToString(CultureInfo.InvariantCulture);
        if (GetCurrentUser()?.UserId != text)
        {
            RegisterNewUser(text);
        }

        AuthorizeUser(text);
    }

    private TOLVServiceParams CreateParams()
    {
        var (conf, isStoreBuild) = (facts.GetFirst<BuildSettings>().Flavour!.PlatformConf, BuildConfig.IsStoreBuild());
        return new TOLVServiceParams(conf.TolvId.ToString(CultureInfo.InvariantCulture), conf.TolvSecret)
        {
            Debug = !isStoreBuild, TestDevice = !isStoreBuild, BillingType = "google", LocalPushNotificationsEnabled = true,
        };
    }

    private TOLVExternalSDKParams CreateExternalParams()
    {
        var conf = facts.GetFirst<BuildSettings>().Flavour!.PlatformConf;
        return new TOLVExternalSDKParams
        {
            Orbitra = new TOLVOrbitraParams(conf.OrbitraSdkKey, ForwardMetrics: true),
            Brennic = new TOLVClientParams(conf.BrennicClientId),
            GoogleGames = conf.GooglePlayWebClientId.Length > 0 ? new TOLVClientParams(conf.GooglePlayWebClientId) : null,
            AppsFlyer = new TOLVAppsFlyerParams(conf.AppsFlyerDevkey, conf.AppsFlyerAppleId) { Debug = !BuildConfig.IsStoreBuild() },
        };
    }
}
