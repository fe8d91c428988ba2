using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>
/// Gives players what they have bought in the phone's store. The game waits for the goods, which are sent as an event.
/// </summary>
internal sealed class StorePayments(Call call, Storage storage)
{
    /// <summary>
    /// Key for the account's latest purchases: the store's transaction id of each, and the goods that the player got.
    /// They are needed because phones may report a purchase twice.
    /// </summary>
    private const string Paid = "paid";

    /// <summary>
    /// Maximum number of purchases that are remembered. A store never has so many unfinished purchases.
    /// </summary>
    private const int MaxPaid = 20;

    /// <summary>Maximum length of a transaction id, in characters. Real ids are far shorter.</summary>
    private const int LongestName = 1000;

    /// <param name="id">Number of a bank item or of an offer. The two never have the same number.</param>
    /// <param name="transaction">The store's transaction id; empty if the game doesn't report it.</param>
    public void HandOut(int id, string transaction)
    {
        if (transaction.Length > LongestName)
        {
            throw new Refusal("WRONG_PURCHASE");
        }

        var paid = call.Account.Hidden.ContainsKey(Paid) ? call.Account.Hidden[Paid] : Amf.NewArray();
        if (transaction.Length > 0 && paid.ContainsKey(transaction))
        {
            // The game was closed or reloaded during this purchase, and now reports it again. Its state already
            // contains the goods, and it will add them a second time. Send the whole state afterwards, which corrects
            // this.
            Tell(paid[transaction]);
            call.TellsAll = true;
            return;
        }

        var goods = HandOut(id);
        Tell(goods);
        if (transaction.Length > 0)
        {
            paid[transaction] = goods;
            while (paid.AssocSize() > MaxPaid)
            {
                paid.Unset(paid.Content.First().Key);
            }

            call.Account.Hidden[Paid] = paid;
        }
    }

    private Amf HandOut(int id)
    {
        var player = new Player(call.State, storage);
        var (counter, rewards) = (new Counter(call, player, storage), new RewardGiver(player, storage, call.Now));
        if (storage.MobileBankItems.ContainsKey(id))
        {
            var item = counter.FindItem(id);
            RequirePrice(item.PriceIsExternal);
            counter.HandOut(item, rewards);
            return new Amf { ["rateId"] = id, ["bonusLogs"] = rewards.Log };
        }

        var offer = counter.FindOffer(id);
        RequirePrice(offer.PriceIsExternal);
        counter.HandOut(offer, rewards);
        return new Amf { ["offerId"] = id, ["bonusLogs"] = rewards.Log };
    }

    /// <summary>Sends the goods within the reply, so that they are repeated with it if the reply is lost.</summary>
    private void Tell(Amf goods) => call.Push(goods.ContainsKey("offerId") ? "offerPayment" : "bankPayment", goods);

    private static void RequirePrice(bool isSoldByStore)
    {
        if (!isSoldByStore)
        {
            throw new Refusal("CANT_BUY");
        }
    }
}
