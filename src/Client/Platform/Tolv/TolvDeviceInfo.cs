namespace Kesh.Client.Platform.Tolv;

/// <summary>What the login tells about the device.</summary>
/// <param name="OpenUDID">Opens the player's account: never logged.</param>
/// <param name="Country">Its code, or an empty text.</param>
public sealed record TolvDeviceInfo(string OpenUDID, string Country);
