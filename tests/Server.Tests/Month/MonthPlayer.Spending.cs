using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Month;

/// <content>The player's purchases, upgrades and videos.</content>
internal sealed partial class MonthPlayer
{
    private void Spend()
    {
        Upgrade();
        foreach (var (slot, place) in Map("dailyOffers").Content.ToList())
        {
            // The player takes the free deal at once. They buy another deal only if they have twice its price. A deal
            // for gold must also be for a card, and no upgrade may need that gold.
            var price = _storage.Offers.GetValueOrDefault(place.GetInt("offerId"))?.PriceAsInGame?.Data;
            var hasEnough = price?.MoneyType?.Code == (int)MoneyId.Gold
                ? Gold >= price.Money * 2
                    && (price.Money == 0
                        || (place["bonusElement"].GetString("choice") == "card" && !NextUpgrades().Exists(static step => step.Cards == 0)))
                : price != null && Gems >= price.Money * 2;
            if (!place.GetBool("bought") && hasEnough)
            {
                Buy(
                    "dailyOfferPurchase", price!.Money == 0 ? "daily gift" : "shop", Worth(new Bonus(_storage, place["bonusElement"])) - Worth(price),
                    ("offerId", place.GetInt("offerId")), ("slotNum", slot));
            }
        }

        foreach (var item in _storage.MobileBankItems.Values.Where(static item => item.GetLootbox() != null && item.PriceAsInGame != null)
            .OrderByDescending(static item => item.Order))
        {
            var price = item.PriceAsInGame!.Data;
            while (Player.Satisfies(item.Conditions.Data, Clock.Now) && Player.GetMoney(price.MoneyType!.Code) >= price.Money && BuyChest(item))
            {
            }
        }

        if (Watch("chest", Worth(_storage.VideoSettings.ChestLootbox)))
        {
            Get("videos", Worth(_storage.VideoSettings.ChestBonusLootbox), "videoChestBonusOpen");
        }

        if (FindVideoOffer() is { } offer)
        {
            Watch("offer", WorthOfVideo(offer), ("params", new Amf { ["offerId"] = offer.Id }));
        }

        Upgrade();
    }

    private bool Watch(string source, double worth, params (string, Amf)[] fields)
    {
        if (!Habits.WatchesVideos || !Get("videos", worth, "videoViewed", [("source", source), ("status", 3), .. fields]))
        {
            return false;
        }

        Notice($"video: {source}", isNew: false);
        Pass("videos", SecondsOfVideo);
        return true;
    }

    private bool BuyChest(MobileBankItems item)
    {
        var source = item.PriceAsInGame!.Data.MoneyType!.Code == (int)MoneyId.Keys ? "keys" : "shop";
        if (!Buy("purchaseBankItem", source, Worth(item.BonusBuy) - Worth(item.PriceAsInGame.Data), ("bankItemId", item.Id)))
        {
            return false;
        }

        if (item.Behaviour == MobileBankItems.BehaviourE.replace)
        {
            Get(source, 0, "bankChestTake", ("bankItemId", item.Id));
        }

        for (var slot = 1; item.Behaviour == MobileBankItems.BehaviourE.choice && Map("bankChests").ContainsKey($"{item.Id}"); slot++)
        {
            Get(source, 0, "bankChestSelectReward", ("bankItemId", item.Id), ("slotId", slot), ("selectIndex", 1));
        }

        return true;
    }

    private void Upgrade()
    {
        if (Habits.FightsBetweenUpgrades > 0 && State.GetInt("fightsCount") % Habits.FightsBetweenUpgrades == 0)
        {
            while (UpgradeNext())
            {
            }
        }
    }

    /// <summary>Makes the first upgrade that is possible now. Returns false if there is none.</summary>
    private bool UpgradeNext()
    {
        var (id, _, price) = NextUpgrades().Find(step => step.Cards == 0 && step.Gold <= Gold);
        if (id == 0 || !Buy("cardUpgrade", "upgrades", -price, ("cardId", id)))
        {
            return false;
        }

        Diary.Today.Upgrades++;
        Notice($"{_storage.Cards[id].Title} learned");
        return true;
    }

    /// <summary>
    /// Returns the next upgrade of each card, beginning with the cards of the deck: the number of cards that are
    /// missing for it, and its price in gold.
    /// </summary>
    private List<(int Id, int Cards, int Gold)> NextUpgrades() =>
    [
        .. Cards
            .Select(card => (card.Card.Id, card.Card.Rarity!.GetUpgradeCardCost(card.Level), card.Card.Rarity.GetUpgradeGoldCost(card.Level)))
            .Where(static step => step.Item3 > 0)
            .Select(step => (step.Id, Math.Max(0, step.Item2 - Player.GetCardCount(step.Id)), step.Item3)),
    ];
}
