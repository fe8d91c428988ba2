/*
 * Checks the bank's items, the offers and a few settings against what windows and buttons can
 * show, and separately the products of the simulated phone's store. Check reads the store's tables
 * and shares two local functions between items and offers: CheckName for the titles of chests and
 * CheckCurrency for prices. CheckProducts is an entry point of its own, which compares records
 * from the tree with a PhoneShop. Both hand their findings to the RuleReport, and neither changes
 * the store.
 */
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Checks that everything in the bank and in offers can be shown, paid for and delivered. <see cref="PriceRules"/>
/// checks the amounts.
/// </summary>
internal static class ShopRules
{
    /// <summary>Maximum number of rewards that fit into the window of an offer for videos.</summary>
    private const int VideoRewards = 4;

    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var item in storage.MobileBankItems.Values)
        {
            report.That(item.Behaviour == MobileBankItems.BehaviourE.None || item.PriceIsInGame, item,
                "A chest with a \"behaviour\" is opened in steps, which the store can't wait for: it has a price \"inGame\"");
            report.That(item.Behaviour == MobileBankItems.BehaviourE.None || item.GetLootbox() != null, item, "Only a chest has a \"behaviour\"");
            report.That(item.BonusFirstBuy == null || item.Behaviour is MobileBankItems.BehaviourE.None or MobileBankItems.BehaviourE.keys, item,
                $"Nobody would get the \"bonusFirstBuy\": a chest with the behaviour \"{item.Behaviour}\" gives only its contents");
            // An item without a price "inGame" passes, because the pattern doesn't match null.
            report.That(item.PriceAsInGame is not { Data.Money: <= 0 }, item, "The bank sells this again and again: it can't be free");
            CheckCurrency(item, item.PriceAsInGame, MoneyId.Gold, MoneyId.Gems, MoneyId.Keys);
            CheckName(item, item.Title, item.BonusBuy);
        }

        foreach (var offer in storage.Offers.Values)
        {
            report.That(!storage.MobileBankItems.ContainsKey(offer.Id), offer, "An item of the bank has this id: a payment could mean either");
            if (offer.TypeIsBankDaily)
            {
                report.That(offer.PriceIsInGame, offer, "A deal of the day has a price \"inGame\"");
                // IsOneReward is false for a missing bundle, so the part after it can rely on a
                // "bonusId". Every element must fit the cell, because a bundle with weights can
                // hold several candidates and still count as one reward.
                report.That(IsOneReward(offer.BonusId) && offer.BonusId!.Elements.TrueForAll(static element => FitsCell(element.Data)), offer,
                    "The cell of a deal of the day shows one reward, and only a card, a chest, gold or gems");
            }
            else if (offer is { StructVisualTypeChoice: "cards", NoGive: false })
            {
                // Deals of the day never get here, even if they look like "cards", because the
                // branch above takes them. Further elements may follow the first card.
                report.That(offer.BonusId is { Elements: [{ Data.Data: BonusCard { CardId: not null } }, ..] }, offer,
                    "An offer that looks like \"cards\" begins with a card by name: that one is its picture");
            }

            report.That(!offer.TypeIsAd || offer.BonusId is not { Elements.Count: > VideoRewards }, offer,
                $"The window of an offer for videos has only room for {VideoRewards} rewards");
            CheckName(offer, offer.Title, offer.BonusId);
            // A chain may lack a bundle of its own: its steps carry the rewards and are checked
            // below.
            report.That(offer.TypeIsChain || offer.BonusId != null, offer, "An offer needs a \"bonusId\": whoever paid would get nothing");
            report.That(offer.NoGive || offer.TypeIsBankDaily || offer.Duration > 0, offer,
                "Without a \"duration\" the offer ends the moment it comes: nobody would ever see it");
            CheckCurrency(offer, offer.PriceAsInGame, MoneyId.Gold, MoneyId.Gems);
            report.That(offer.NoGive || offer.TypeIsBankDaily || offer.Cooldown > 0, offer,
                "Without a \"cooldown\" the offer comes back the moment it ends: its countdown would be a lie");
            // Offers that aren't chains give an empty list, and ids without an offer are skipped.
            // Problems are reported at the step, not at the chain. The "noGive" required here also
            // frees the step from the rules for "duration" and "cooldown" above.
            foreach (var step in offer.TypeAsChain?.List.Select(id => storage.Offers.GetValueOrDefault(id)).OfType<Offers>() ?? [])
            {
                report.That(step is { NoGive: true, PriceIsAd: false } && IsOneReward(step.BonusId), step,
                    "The step of a chain gives one reward, isn't paid with videos, and is offered nowhere else (\"noGive\")");
            }
        }

        CheckCurrency(storage.AdventureSettings, storage.AdventureSettings.RerollCost, MoneyId.Gems);
        // A reward that isn't money yields null, which doesn't equal the code of gold, so it
        // breaks the rule too. An empty list passes.
        report.ThatFile(
            storage.VideoSettings.PvpVideoRewards.TrueForAll(static reward => reward.DataAsMoney?.MoneyType?.Code == (int)MoneyId.Gold),
            "videoSettings", "\"pvpVideoRewards\" must be gold: the buttons for these videos can't show anything else");

        void CheckName(object place, string title, Bonuses? sold)
        {
            // Matches only a bundle with exactly one element that is a chest; a chest sold along
            // with something else may have a free title.
            if (sold is { Elements: [{ Data.Data: BonusLootbox { LootboxId: { } chest } }] })
            {
                report.That(title == chest.Title, place, $"This sells the chest \"{chest.Title}\": call it so, or nobody knows what he buys");
            }
        }

        // No price passes. A price without a currency counts as code 0. Keys are accepted for
        // items of the bank but reported for offers, which pass a shorter list.
        void CheckCurrency(object place, Money? price, params MoneyId[] accepted) => report.That(
            price == null || accepted.Contains((MoneyId)(price.Data.MoneyType?.Code ?? 0)), place,
            $"Buttons can show a price in {string.Join(", ", accepted).ToLowerInvariant()} only");
    }

    /// <summary>
    /// Checks that the simulated phone's store has every product that the content sells there, and that the player's
    /// play money for one week is enough for each.
    /// </summary>
    public static void CheckProducts(PhoneShop shop, RuleReport report)
    {
        foreach (var sold in report.Records.All.OfType<ExternalStores.ExternalStoresInfo.ExternalStore>())
        {
            var product = shop.Products.GetValueOrDefault(sold.RateId);
            // The two rules below hold when the product is missing, so that one mistake gives one
            // message. Messages are built even if the rule holds, hence the null-safe access to
            // the price.
            report.That(product != null, sold,
                $"The store has no product \"{sold.RateId}\"{Problems.Suggest(sold.RateId, shop.Products.Keys)}: see facts/PhoneShop.json");
            report.That(product == null || (product.Price > 0 && product.Price <= shop.PocketMoney), sold,
                $"The store asks {product?.Price} for \"{sold.RateId}\": above 0, and no more than the pocket money of a week, {shop.PocketMoney}");
            report.That(product == null || report.Languages.All(product.Title.ContainsKey), sold,
                $"\"{sold.RateId}\" needs a title in each language in facts/PhoneShop.json");
        }
    }

    /// <summary>
    /// A bundle with weights counts as one reward however many elements it has, while one with
    /// "chance" never does, not even with a single element. Other bundles need exactly one; null
    /// gives false.
    /// </summary>
    private static bool IsOneReward(Bonuses? bundle) =>
        bundle is { Behaviour: Bonuses.BehaviourE.weight } or { Behaviour: not Bonuses.BehaviourE.chance, Elements.Count: 1 };

    /// <summary>
    /// Any card or chest fits, also a card by rarity, but money only in these two currencies.
    /// </summary>
    private static bool FitsCell(Bonus reward) => reward.Data is BonusCard or BonusLootbox
        or BonusMoney { MoneyType.Code: (int)MoneyId.Gold or (int)MoneyId.Gems };
}
