namespace Kesh.Client.User;

/// <summary>A request to upgrade a card.</summary>
/// <param name="OnUpgrade">Called with whether the upgrade succeeded.</param>
public sealed record CardUpgradeData(CardInfo? CardInfo, Action<bool>? OnUpgrade = null);
