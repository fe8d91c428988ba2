namespace Kesh.Net.Login;

/// <summary>What the game tells the servers about its device and its version.</summary>
/// <param name="DeviceId">Identifies the account. Created at the first start and kept on the device.</param>
/// <param name="Country">The device's country code; empty if it is unknown.</param>
/// <param name="Version">The full version, such as 1.4.230.</param>
/// <param name="Platform">"android", "ios", "osx" or "win32".</param>
public sealed record ClientIdentity(string DeviceId, string Country, string Version, string Platform)
{
    /// <summary>Last number of the version, which the servers compare.</summary>
    public string Build => Version[(Version.LastIndexOf('.') + 1)..];
}
