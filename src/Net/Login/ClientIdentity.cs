namespace Kesh.Net.Login;

/// <summary>What the game tells the servers about its device and its version.</summary>
/// <param name="DeviceId">
/// Id that is created at the first start and kept on the device. The server finds the player's account by it.
/// </param>
/// <param name="Country">The device's country code; empty if it is unknown.</param>
/// <param name="Version">The full version, such as 1.4.230.</param>
/// <param name="Platform">The platform that the game reports; at present always "android".</param>
public sealed record ClientIdentity(string DeviceId, string Country, string Version, string Platform)
{
    /// <summary>Last number of the version, by which builds are compared.</summary>
    public string Build => Version[(Version.LastIndexOf('.') + 1)..];

    /// <summary>
    /// Fingerprint of the lengths of all animations, which come with the game and change its fights. Only games with
    /// the same lengths are matched.
    /// </summary>
    public string Animations { get; init; } = "";
}
