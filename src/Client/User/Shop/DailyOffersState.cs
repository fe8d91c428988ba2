using Kesh.Content.Economy;

namespace Kesh.Client.User.Shop;

/// <summary>One of the bank's daily offers.</summary>
public readonly record struct DailyOffersState(int OfferId, bool IsBought, Bonus Bonus)
{
    /// <summary>
    /// Whether the offer contains this reward. The same offer may contain another card the next day.
    /// </summary>
    public bool Contains(Bonus reward) =>
        (Bonus.DataAsCard?.CardId, Bonus.GetCount()) == (reward.DataAsCard?.CardId, reward.GetCount());
}
