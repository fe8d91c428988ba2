using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The device's identifier, made at the first start, and where it is. The identifier is all that leads back to the
/// player's account, so it is kept in two files: one may be lost or damaged.
/// </summary>
internal sealed class PhoneDevice(PersistentSettings own, PersistentSettings game, string country)
{
    private const string IdKey = "deviceId";

    public IJavaObject Service => field ??= new JavaObject("TOLVDevice")
    {
        ["getCountry"] = _ => country,
        ["getGeoIpInfo"] = args => ((IJavaObject)args[0]!).Call("accept", GeoIpInfo, null),
        ["getOpenUDID"] = args => ((IJavaObject)args[0]!).Call("onOpenUDIDReceived", GetId()),
        ["openSystemSettingsOfApplication"] = static _ => null,
    };

    private IJavaObject GeoIpInfo => field ??= new JavaObject("GeoIpInfo")
    {
        ["getCountry"] = _ => country,
        ["getRegion"] = static _ => "",
    };

    private string GetId()
    {
        var id = own.GetOrKeep(IdKey, () => game.GetString(IdKey) is { Length: > 0 } second ? second : Guid.NewGuid().ToString("N"));
        game.SetString(IdKey, id);
        game.Save();
        return id;
    }
}
