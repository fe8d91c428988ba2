using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>The money that the player lacks for a purchase. The default value means that they have enough.</summary>
public readonly record struct PurchaseInfo(MoneyType? MoneyType, int MoneyToBuy);
