/*
 * Play drives simulated players one after another, and Take runs one step for them: Choose draws
 * the fields for a command, Holdings records money and cards before and after it, and the bonus
 * log in the reply tells what was given. The change in holdings must equal that log minus the
 * content's price. Broken rules are added to Faults as text instead of stopping the run, and
 * totals go into Book. Both keep growing over all players of an instance, so read them after Play.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server;

/// <summary>
/// Simulates players who buy things at random and also ask for things that they may not have. After each step, compares
/// what they own with what they should own by the content's prices.
/// </summary>
internal sealed class Shoppers(Storage storage, int seed)
{
    /// <summary>
    /// A step moves the clock by 1/25 of a day, or 57.6 minutes, so two days make 50 steps.
    /// </summary>
    private const int StepsADay = 25;

    private static readonly string[] Ways =
    [
        "purchaseBankItem", "purchaseOffer", "dailyOfferPurchase", "bankPendingAdd", "bankChestFortuneInit", "bankChestTake", "videoViewed",
        "videoChestBonusOpen",
    ];

    /// <summary>
    /// All draws share this generator, so adding, removing or reordering one changes the choices
    /// after it for the same seed.
    /// </summary>
    private readonly Random _random = new(seed);

    public SortedDictionary<string, Line> Book { get; } = new(StringComparer.Ordinal);

    public List<string> Faults { get; } = [];

    public void Play(int players, int days)
    {
        for (var player = 0; player < players; player++)
        {
            using var shopper = new Shopper(storage);
            var league = storage.SortedLeagues[_random.Next(storage.SortedLeagues.Count)];
            shopper.State["rating"] = shopper.State["ratingMax"] = league.GetRatingToAchieve();
            // Next excludes its upper bound; the + 1 lets a player start right at the limit.
            shopper.State["chestAdProgress"] = _random.Next(storage.VideoSettings.ChestProgressLimit + 1);
            foreach (var code in (int[])[1, 2, 4])
            {
                // Take reads these three codes by key, so each needs an entry, even if the amount
                // is 0.
                shopper.State["money"][$"{code}"] = _random.Next(2000);
            }

            for (var step = 0; step < days * StepsADay; step++)
            {
                shopper.Clock.Now += TimeSpan.FromDays(1.0 / StepsADay);
                // Runs before Take records the holdings, so whatever this command changes isn't
                // mistaken for a part of the purchase.
                shopper.Ask("fp", []);
                Take(shopper, Ways[_random.Next(Ways.Length)]);
            }
        }
    }

    private void Take(Shopper shopper, string way)
    {
        var (fields, goods) = Choose(shopper.State, way);
        var before = Holdings.Of(shopper.State);
        var reply = shopper.Ask(way, fields);
        // The holdings from before the first attempt stay the basis, so a repeat that charges or
        // gives a second time breaks the checks below.
        if (_random.Next(10) == 0)
        {
            // The reply was lost, so the game sends the command again.
            reply = shopper.AskAgain(way, fields);
        }

        var after = Holdings.Of(shopper.State);
        if (!Book.TryGetValue(way, out var line))
        {
            Book[way] = line = new Line();
        }

        var isRefused = reply.GetString("err").Length > 0;
        line.Asked++;
        line.Refused += isRefused ? 1 : 0;
        var log = isRefused ? [] : LogOf(reply);
        // Stays null for a refusal, for ways that don't charge in game currency and for ids
        // without content. The checks then expect nothing to be deducted.
        var price = isRefused || way is not ("purchaseBankItem" or "purchaseOffer" or "dailyOfferPurchase") ? null : goods?.InternalPrice?.Data;
        line.Pay(price);
        line.Cards += Sum(log, "card", "count", null);
        foreach (var code in (int[])[1, 2, 4])
        {
            // For example, with 500 before, a price of 120 in this currency and 30 in the log, the
            // player must have 410 after.
            var paid = price?.MoneyType?.Code == code ? price.Money : 0;
            Check(after.Money[code] == before.Money[code] - paid + Sum(log, "money", "money", code), $"currency {code} isn't what was paid and given");
            Check(after.Money[code] >= 0, $"currency {code} is below zero");
        }

        Check(after.Cards == before.Cards + Sum(log, "card", "realCount", null), "the cards aren't those that were given");
        // IsPaid runs only if something was given. That order matters because it uses up a paid
        // chest, which a take without a reward must not do.
        Check(log.Count == 0 || IsPaid(shopper, way, fields, goods, price), "a reward without a price");
        // Remembers the purchase, so that a later bankChestTake for the same id may give a reward.
        if (!isRefused && way == "purchaseBankItem" && reply["data"].ContainsKey("bankChests"))
        {
            shopper.PaidChests.Add(fields[0].Value.IntValue());
        }

        void Check(bool holds, string otherwise)
        {
            if (!holds)
            {
                Faults.Add($"{way} {string.Join(", ", fields.Select(static field => $"{field.Key} {field.Value.StringValue()}"))}: {otherwise}");
            }
        }
    }

    /// <summary>
    /// Tells whether a reward was earned. Removing the chest's id makes one purchase cover one
    /// rewarded take. Ways without a case of their own need a price, so a reward from
    /// bankChestFortuneInit counts as a fault.
    /// </summary>
    private static bool IsPaid(Shopper shopper, string way, (string Key, Amf Value)[] fields, IBankItem? goods, Money.MoneyStruct? price) => way switch
    {
        "bankPendingAdd" => goods is MobileBankItems { PriceIsExternal: true } or Offers { PriceIsExternal: true },
        "bankChestTake" => shopper.PaidChests.Remove(fields[0].Value.IntValue()),
        "videoViewed" => fields[1].Value.IntValue() == 3,
        "videoChestBonusOpen" => true,
        _ => price != null,
    };

    private ((string Key, Amf Value)[] Fields, IBankItem? Goods) Choose(Amf state, string way)
    {
        var (item, offer) = (Draw(storage.MobileBankItems.Keys), Draw(storage.Offers.Keys));
        var chest = Draw(storage.MobileBankItems.Values.Where(static item => item.Behaviour != MobileBankItems.BehaviourE.None).Select(static item => item.Id));
        // Needs at least one daily offer in the state, as indexing an empty array would throw.
        var places = state["dailyOffers"].Content.ToArray();
        var place = places[_random.Next(places.Length)];
        // Bank items are looked up first below, so an id that both tables contain counts as a bank
        // item.
        var any = _random.Next(2) == 0 ? item : offer;
        return way switch
        {
            "purchaseBankItem" => ([("bankItemId", item)], storage.MobileBankItems.GetValueOrDefault(item)),
            "purchaseOffer" => ([("offerId", offer)], storage.Offers.GetValueOrDefault(offer)),
            "dailyOfferPurchase" => (
                [("offerId", place.Value.GetInt("offerId")), ("slotNum", place.Key)], storage.Offers.GetValueOrDefault(place.Value.GetInt("offerId"))),
            "bankPendingAdd" => ([("id", any)], (IBankItem?)storage.MobileBankItems.GetValueOrDefault(any) ?? storage.Offers.GetValueOrDefault(any)),
            "videoViewed" => ([("source", new[] { "chest", "offer", "dailyOffers", "questReroll" }[_random.Next(4)]), ("status", _random.Next(4))], null),
            "bankChestFortuneInit" or "bankChestTake" => ([("bankItemId", chest)], null),
            _ => ([], null),
        };

        // Now and then, returns an id that doesn't exist.
        int Draw(IEnumerable<int> ids)
        {
            // The 0 also keeps the array from being empty. With three ids, it comes up in one draw
            // of four on average.
            var all = ids.Append(0).ToArray();
            return all[_random.Next(all.Length)];
        }
    }

    private static List<Amf> LogOf(Amf reply)
    {
        // If the reply carries events, the log is read from the first one's data, otherwise from
        // the reply's own data.
        var data = reply["ev"].ToList() is [var paid, ..] ? paid["data"] : reply["data"];
        return data.ContainsKey("bonusLogs") ? data["bonusLogs"].ToList() : data.ContainsKey("bonusLog") ? data["bonusLog"].ToList() : [];
    }

    /// <summary>
    /// A null code adds up entries whatever their currency, as needed for cards.
    /// </summary>
    private static int Sum(List<Amf> log, string kind, string amount, int? code) =>
        log.Where(entry => entry.GetString("choice") == kind && (code == null || entry.GetInt("moneyType") == code)).Sum(entry => entry.GetInt(amount));

    /// <summary>Totals for one kind of command.</summary>
    public sealed class Line
    {
        public int Asked { get; set; }

        public int Refused { get; set; }

        public int Cards { get; set; }

        /// <summary>Amounts paid, by the currency's code.</summary>
        public Dictionary<int, long> Paid { get; } = [];

        public void Pay(Money.MoneyStruct? price)
        {
            if (price?.MoneyType is { } type)
            {
                Paid[type.Code] = Paid.GetValueOrDefault(type.Code) + price.Money;
            }
        }
    }

    /// <summary>
    /// Copies the numbers out of the state, so that a snapshot keeps its values when the next
    /// command changes the player.
    /// </summary>
    private sealed record Holdings(Dictionary<int, int> Money, int Cards)
    {
        public static Holdings Of(Amf state) => new(
            state["money"].Content.ToDictionary(static entry => int.Parse(entry.Key), static entry => entry.Value.IntValue()),
            state["cards"].ToList().Sum(static card => card.GetInt("count")));
    }

    private sealed class Shopper(Storage storage) : LonePlayer(storage, new DateTimeOffset(2027, 1, 2, 0, 0, 0, TimeSpan.Zero))
    {
        public HashSet<int> PaidChests { get; } = [];
    }
}
