namespace Kesh.Client.Platform.Tolv;

/// <summary>Information about the device for the login.</summary>
/// <param name="OpenUDID">
/// The device's secret id, which gives access to the player's account. It must never be logged.
/// </param>
/// <param name="Country">Code of the country; empty if it is unknown.</param>
public sealed record TolvDeviceInfo(string OpenUDID, string Country);
