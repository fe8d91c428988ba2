using System.Globalization;
using System.Text.Json;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The player's play money for the phone's store, which is refilled every Monday, and the purchases that the game
/// hasn't finished yet. Both are saved together, so that a crash can't lose money or goods.
/// </summary>
internal sealed class PhonePurse(PersistentSettings own, PhoneShop shop, TimeProvider clock)
{
    private const string Money = "store.purse";
    private const string Week = "store.week";
    private const string Open = "store.purchases";

    /// <summary>Remaining play money, in the same unit as the store's prices.</summary>
    public int Left => own.GetString(Week) == ThisWeek ? own.GetInt(Money, shop.PocketMoney) : shop.PocketMoney;

    /// <summary>Unfinished purchases, the oldest first.</summary>
    public IReadOnlyList<PhonePurchase> Purchases => Read();

    /// <summary>Date of the Monday on which the current week began.</summary>
    private string ThisWeek
    {
        get
        {
            var today = clock.GetUtcNow().UtcDateTime.Date;
            return today.AddDays(-(((int)today.DayOfWeek + 6) % 7)).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Pays for a product. Returns null if there isn't enough money.</summary>
    public PhonePurchase? Pay(string sku, int price, string? payload)
    {
        if (Left < price)
        {
            return null;
        }

        var purchase = new PhonePurchase(Guid.NewGuid().ToString("N"), sku, price, payload);
        Save(Left - price, [.. Read(), purchase]);
        return purchase;
    }

    /// <summary>
    /// Ends a purchase. If the product wasn't delivered, the price is refunded, but the purse isn't filled beyond the
    /// weekly amount.
    /// </summary>
    public void Finish(string id, bool isDelivered)
    {
        var purchases = Read();
        if (purchases.Find(purchase => purchase.Id == id) is { } done)
        {
            purchases.Remove(done);
            Save(isDelivered ? Left : Math.Min(shop.PocketMoney, Left + done.Price), purchases);
        }
    }

    private List<PhonePurchase> Read()
    {
        try
        {
            return own.GetString(Open) is { Length: > 0 } text ? JsonSerializer.Deserialize<List<PhonePurchase>>(text) ?? [] : [];
        }
        catch (JsonException error)
        {
            Log.Error("#phone# The store's purchases can't be read", error);
            return [];
        }
    }

    private void Save(int money, List<PhonePurchase> purchases)
    {
        own.SetInt(Money, money);
        own.SetString(Week, ThisWeek);
        own.SetString(Open, JsonSerializer.Serialize(purchases));
        own.Save();

        // Write the file before the game learns of the purchase, because the game will request the goods from the
        // server.
        own.Flush();
    }
}
