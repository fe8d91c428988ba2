namespace Kesh.Client.Platform.Tolv;

/// <summary>Provides information about the phone.</summary>
public abstract class TOLVDevice
{
    private static readonly ServiceInstance<TOLVDevice> Instance = new(static () => new TOLVDeviceAndroid());

    public static TOLVDevice getInstance() => Instance.Get();

    public abstract string GetCountry();

    /// <summary>
    /// Finds the location of the phone's IP address. The simulated phone reports the country that is set in the
    /// player's system instead. Each argument of the callback may be null.
    /// </summary>
    public abstract void GetGeoIpInfo(Action<TOLVGeoIpInfo?, TOLVError?> callback);

    /// <summary>Gets the secret id by which servers recognise the device.</summary>
    public abstract void getOpenUDID(Action<string> callback);

    public abstract void openSystemSettingsOfApplication();

    /// <summary>
    /// Whether to ask the player for permission to track them in other apps. Only some phones require this.
    /// </summary>
    public virtual bool shouldShowTrackingAuthorizationDialog() => false;

    public virtual void requestTrackingAuthorizationWithCompletionHandler(Action<TOLVIDFATrackingAuthorizationStatus> completion) =>
        completion(TOLVIDFATrackingAuthorizationStatus.Authorized);
}

public enum TOLVIDFATrackingAuthorizationStatus { NotDetermined = 0, Restricted = 1, Denied = 2, Authorized = 3 }

public sealed record TOLVGeoIpInfo(string Country, string Region);

internal sealed class TOLVDeviceAndroid : TOLVDevice
{
    private readonly IJavaObject? _java = JavaBridge.Current.GetStatic("ru.vantel.tolvservice.TOLVDevice", "instance");

    public override string GetCountry() => _java?.Text("getCountry") ?? "";

    public override void GetGeoIpInfo(Action<TOLVGeoIpInfo?, TOLVError?> callback) => _java?.Call(
        "getGeoIpInfo",
        new JavaObject("ru.vantel.tolvservice.utils.optional.BiConsumer")
        {
            ["accept"] = args =>
            {
                var info = args[0] is IJavaObject java ? new TOLVGeoIpInfo(java.Text("getCountry"), java.Text("getRegion")) : null;
                var error = TOLVHelper.ToError(args[1]);
                TOLVDoOnMainThread.Execute(() => callback(info, error));
                return null;
            },
        });

    public override void getOpenUDID(Action<string> callback) => _java?.Call(
        "getOpenUDID",
        new JavaObject("ru.vantel.tolvservice.TOLVDevice$CallbackOpenUDID")
        {
            ["onOpenUDIDReceived"] = args =>
            {
                var id = args[0] as string ?? "";
                TOLVDoOnMainThread.Execute(() => callback(id));
                return null;
            },
        });

    public override void openSystemSettingsOfApplication() => _java?.Call("openSystemSettingsOfApplication");
}
