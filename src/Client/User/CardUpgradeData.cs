namespace Kesh.Client.User;

/// <summary>A request to upgrade a card.</summary>
/// <param name="OnUpgrade">
/// Called when the upgrade has succeeded or failed. The argument is true if it has succeeded.
/// </param>
public sealed record CardUpgradeData(CardInfo? CardInfo, Action<bool>? OnUpgrade = null);
