namespace Kesh.Net.Login;

/// <summary>What the game tells the servers about the device and the build it runs on.</summary>
/// <param name="DeviceId">Kept on the device from the first start on; an account goes by it.</param>
/// <param name="Country">The device's country code, or an empty text.</param>
/// <param name="Version">The whole version text, such as 1.4.230.</param>
/// <param name="Platform">"android", "ios", "osx" or "win32".</param>
public sealed record ClientIdentity(string DeviceId, string Country, string Version, string Platform)
{
    /// <summary>What follows the last point of the version: the number that servers compare.</summary>
    public string Build => Version[(Version.LastIndexOf('.') + 1)..];
}
