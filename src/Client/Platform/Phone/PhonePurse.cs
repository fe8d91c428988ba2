using System.Globalization;
using System.Text.Json;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// The player's pocket money, full again each Monday, and the purchases of which the game hasn't said what became of them. Both change
/// together: a crash loses neither money nor goods.
/// </summary>
internal sealed class PhonePurse(PersistentSettings own, PhoneShop shop, TimeProvider clock)
{
    private const string Money = "store.purse";
    private const string Week = "store.week";
    private const string Open = "store.purchases";

    /// <summary>In the price's smallest unit.</summary>
    public int Left => own.GetString(Week) == ThisWeek ? own.GetInt(Money, shop.PocketMoney) : shop.PocketMoney;

    /// <summary>Oldest first.</summary>
    public IReadOnlyList<PhonePurchase> Purchases => Read();

    /// <summary>The Monday on which it began.</summary>
    private string ThisWeek
    {
        get
        {
            var today = clock.GetUtcNow().UtcDateTime.Date;
            return today.AddDays(-(((int)today.DayOfWeek + 6) % 7)).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Null, and nothing happens, when there is too little.</summary>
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

    /// <summary>The money comes back for what wasn't delivered.</summary>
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

        // Before the game hears of it: what it asks the server for must have been paid.
        own.Flush();
    }
}
