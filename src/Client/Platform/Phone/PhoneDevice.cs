using Kesh.Client.Platform.Tolv;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The device's secret id and its country. The id is created at the first start. It is stored in two files in case one
/// is lost, because the server recognizes the player by it.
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
