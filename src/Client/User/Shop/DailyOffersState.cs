using Kesh.Content.Economy;

namespace Kesh.Client.User.Shop;

/// <summary>One of the bank's daily offers.</summary>
public readonly record struct DailyOffersState(int OfferId, bool IsBought, Bonus Bonus);
