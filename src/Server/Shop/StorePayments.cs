using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Shop;

/// <summary>Hands out what the phone's store has sold. The goods come as an event, for which the game waits.</summary>
internal sealed class StorePayments(Call call, Storage storage)
{
    /// <summary>By the store's names of the purchases, what the game was told of each. Phones may report one twice.</summary>
    private const string Paid = "paid";

    /// <summary>Of a store, no more purchases than that are open.</summary>
    private const int MostPaid = 20;

    /// <summary>Of such a name. No store's is nearly as long.</summary>
    private const int LongestName = 1000;

    /// <param name="id">Of an item in the bank or of an offer: they share their numbers.</param>
    /// <param name="transaction">The store's name for this purchase; empty if the game doesn't say.</param>
    public void HandOut(int id, string transaction)
    {
        if (transaction.Length > LongestName)
        {
            throw new Refusal("WRONG_PURCHASE");
        }

        var paid = call.Account.Hidden.ContainsKey(Paid) ? call.Account.Hidden[Paid] : Amf.NewArray();
        if (transaction.Length > 0 && paid.ContainsKey(transaction))
        {
            // The game was closed before it heard of it. It adds the goods once more, and then hears what there really is.
            Tell(paid[transaction]);
            call.TellsAll = true;
            return;
        }

        var goods = HandOut(id);
        Tell(goods);
        if (transaction.Length > 0)
        {
            paid[transaction] = goods;
            while (paid.AssocSize() > MostPaid)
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

    /// <summary>Within the reply: so it comes again with it when the reply was lost.</summary>
    private void Tell(Amf goods) => call.Push(goods.ContainsKey("offerId") ? "offerPayment" : "bankPayment", goods);

    private static void RequirePrice(bool isSoldByStore)
    {
        if (!isSoldByStore)
        {
            throw new Refusal("CANT_BUY");
        }
    }
}
