using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>What the player lacks for a purchase; nothing by default.</summary>
public readonly record struct PurchaseInfo(MoneyType? MoneyType, int MoneyToBuy);
