/*
 * Registers the shop's commands, which keep their progress in the player's state, so a chest
 * started by one command can be continued by the next. Purchases share one order: find the item
 * and refuse a bad request, pay through Till, then hand out goods and name the changed parts of
 * the state for the reply. Chest commands go through BankChest, which is built anew for each call.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;
using Kesh.Server.Shop;

namespace Kesh.Server.Commands.Shop;

/// <summary>Sells bank items and offers, and handles chests that the player opens in steps.</summary>
internal sealed class ShopCommands(Storage storage)
{
    public void Register(CommandTable table)
    {
        table.Add("getCurrentOffers", call =>
        {
            // The returned map isn't used. The call is made for its effect on the state, before
            // "offers" is put in the answer.
            new Player(call.State, storage).Map("offers");
            call.Answer("offers");
        });
        table.Add("getDailyOffers", static call => call.Answer("dailyOffers"));
        table.Add("purchaseBankItem", BuyItem);
        table.Add("purchaseOffer", BuyOffer);
        table.Add("dailyOfferPurchase", BuyDailyOffer);
        table.Add("bankPendingAdd", call =>
            new StorePayments(call, storage).HandOut(call.Request.GetInt("id"), call.Request.GetString("transaction")));
        table.Add("bankChestFortuneInit", LookIntoChest);
        table.Add("bankChestTake", call => Chest(call).TakePaid(call.Request.GetInt("bankItemId")));
        table.Add("bankChestRerollSlot", call => Chest(call).Reroll(call.Request.GetInt("bankItemId"), call.Request.GetInt("slotId")));
        table.Add("bankChestSelectReward", call => Chest(call).Select(
            call.Request.GetInt("bankItemId"), call.Request.GetInt("slotId"), call.Request.GetInt("selectIndex")));
    }

    private BankChest Chest(Call call) => new(call, new Player(call.State, storage), storage);

    /// <summary>
    /// Payment comes before the switch, so an exception from Till leaves the chests and goods
    /// untouched. The item's behaviour then decides whether the player gets the goods now or opens
    /// a chest in steps.
    /// </summary>
    private void BuyItem(Call call)
    {
        var player = new Player(call.State, storage);
        var counter = new Counter(call, player, storage);
        var item = counter.FindItem(call.Request.GetInt("bankItemId"));
        Till.Pay(call, player, storage, item.PriceAsInGame);
        var chest = Chest(call);
        switch (item.Behaviour)
        {
            // Nothing is handed out yet. The chest is only started, and later commands such as
            // bankChestSelectReward and bankChestTake continue it.
            case MobileBankItems.BehaviourE.replace or MobileBankItems.BehaviourE.choice:
                counter.Remember(item);
                chest.Start(item);
                call.Answer("bankChests");
                break;
            case MobileBankItems.BehaviourE.fortune:
                // The player gets what they saw in the chest. New contents are drawn for the next chest.
                if (!player.Map("bankChests").ContainsKey($"{item.Id}"))
                {
                    // Needed when the player buys without having looked into the chest first,
                    // because Take below needs contents to give.
                    chest.Create(item);
                }

                counter.Remember(item);
                // Take must run before Create, or the new contents would replace the ones that the
                // player has paid for.
                chest.Take(item.Id);
                chest.Create(item);
                break;
            default:
                RewardGiver.Answer(call, player, storage, rewards => counter.HandOut(item, rewards));
                break;
        }
    }

    private void BuyOffer(Call call)
    {
        var player = new Player(call.State, storage);
        var counter = new Counter(call, player, storage);
        var offer = counter.FindOffer(call.Request.GetInt("offerId"));
        Till.Pay(call, player, storage, offer.PriceAsInGame);
        RewardGiver.Answer(call, player, storage, rewards => counter.HandOut(offer, rewards));
        call.Answer("offers");
    }

    /// <summary>
    /// Sells the offer in one slot of the player's daily offers. The reward comes from the bonus
    /// stored in that slot, not from the offer's own bonus.
    /// </summary>
    private void BuyDailyOffer(Call call)
    {
        var player = new Player(call.State, storage);
        var places = player.Map("dailyOffers");
        var (id, slot) = (call.Request.GetInt("offerId"), $"{call.Request.GetInt("slotNum")}");
        // The slot must exist, still hold the requested offer and not be bought yet. ContainsKey
        // comes first, so the later checks only read an existing slot.
        if (!places.ContainsKey(slot) || places[slot].GetInt("offerId") != id || places[slot].GetBool("bought")
            || storage.Offers.GetValueOrDefault(id) is not { } offer)
        {
            throw new Refusal("CANT_BUY");
        }

        // Refuse the purchase if the offer's card has changed since the player saw it. Otherwise they could pay for a
        // card that they didn't choose.
        if (offer.PriceAsInGame is { Data.Money: > 0 } && call.Request.GetInt("cardId") is > 0 and var card
            && places[slot]["bonusElement"].GetInt("cardId") != card)
        {
            throw new Refusal("CANT_BUY");
        }

        Till.Pay(call, player, storage, offer.PriceAsInGame);
        // Marks the slot only after payment, so a failed payment leaves it for sale.
        places[slot]["bought"] = 1;
        var rewards = new RewardGiver(player, storage, call.Now);
        rewards.Give(new Bonus(storage, places[slot]["bonusElement"]));
        call.Data["bonusLogs"] = rewards.Log;
        call.Answer("dailyOffers");
    }

    /// <summary>Shows what is in a chest. Draws its contents first if that hasn't happened yet today (UTC).</summary>
    private void LookIntoChest(Call call)
    {
        var player = new Player(call.State, storage);
        var item = storage.MobileBankItems.GetValueOrDefault(call.Request.GetInt("bankItemId"));
        // The pattern also fails for null, so an unknown id is refused here too.
        if (item is not { Behaviour: MobileBankItems.BehaviourE.fortune })
        {
            throw new Refusal("NO_CHEST");
        }

        var chests = player.Map("bankChests");
        // A chest that was never drawn counts as 0, which is 1 January 1970, so the date check
        // below draws it.
        var drawn = chests.ContainsKey($"{item.Id}") ? chests[$"{item.Id}"].GetLong("generatedAt") : 0;
        // Compares calendar dates, not elapsed time: contents drawn at 23:59 UTC are replaced at
        // 00:01, two minutes later.
        if (DateTimeOffset.FromUnixTimeSeconds(drawn).UtcDateTime.Date != call.Now.UtcDateTime.Date)
        {
            Chest(call).Create(item);
        }

        call.Answer("bankChests");
    }
}
