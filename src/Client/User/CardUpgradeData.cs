namespace Kesh.Client.User;

/// <summary>The wish to upgrade a card.</summary>
/// <param name="CardInfo">The card.</param>
/// <param name="OnUpgrade">Hears whether the server did it.</param>
public sealed record CardUpgradeData(CardInfo? CardInfo, Action<bool>? OnUpgrade = null);
