using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>Bank items and offers that a player can buy now, and what they get for them.</summary>
internal sealed class Counter(Call call, Player player, Storage storage)
{
    private const string Purchased = "purchasedBankItems";

    private readonly OfferBook _offers = new(player, storage);

    public MobileBankItems FindItem(int id) =>
        storage.MobileBankItems.GetValueOrDefault(id) is { } item && player.Satisfies(item.Conditions.Data, call.Now) ? item : throw new Refusal("CANT_BUY");

    /// <summary>Returns an offer that is running, or the next step of a chain.</summary>
    public Offers FindOffer(int id) =>
        storage.Offers.GetValueOrDefault(id) is { TypeIsChain: false, TypeIsBankDaily: false } offer
        && (_offers.FindRunning(id, call.Now) != null || _offers.IsNextStep(id, call.Now)) ? offer : throw new Refusal("CANT_BUY");

    /// <summary>Gives the player the item's rewards. The first purchase of an item may give an extra reward.</summary>
    public void HandOut(MobileBankItems item, RewardGiver rewards)
    {
        rewards.Give(item.BonusBuy);
        rewards.Give(Remember(item) ? item.BonusFirstBuy : null);
    }

    public void HandOut(Offers offer, RewardGiver rewards)
    {
        _offers.Finish(offer.Id, call.Now);
        rewards.Give(offer.BonusId);
    }

    /// <summary>
    /// Saves that the player has bought the item. Returns whether this was their first purchase of it.
    /// </summary>
    public bool Remember(MobileBankItems item)
    {
        var purchased = player.Map(Purchased);
        var isFirst = !purchased.ContainsKey($"{item.Id}");
        purchased[$"{item.Id}"] = 1;
        return isFirst;
    }
}
