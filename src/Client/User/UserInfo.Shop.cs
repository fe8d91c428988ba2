using Kesh.Client.User.Commands;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.User;

/// <content>
/// Offers, the bank's daily offers, and chests from the bank whose contents the player hasn't received yet.
/// </content>
public sealed partial class UserInfo
{
    private static readonly TimeSpan DailyOffersMargin = TimeSpan.FromSeconds(2);

    /// <param name="offers">All offers that the player has, by id.</param>
    public void UpdateOffers(Amf offers)
    {
        Offers.Clear();
        foreach (var (key, data) in offers.Content)
        {
            var id = key.ToInt();
            if (!Storage.Offers.TryGetValue(id, out var record))
            {
                continue;
            }

            var rest = DateTimeUtils.CreateFromUnixTime(data.GetDouble("cooldown"));
            var end = DateTimeUtils.CreateFromUnixTime(data.GetDouble("duration"));
            Offers[id] = !record.VisualTypeIsVideo ? new OfferInfo(id, rest, end, Storage) : new AdOfferInfo(id, rest, end, Storage)
            {
                AdCount = data.GetInt("adCnt"),
                AdUpdateTime = data.ContainsKey("adUpdateTime")
                    ? DateTimeUtils.CreateFromUnixTime(data.GetDouble("adUpdateTime"))
                    : DateTime.MinValue,
            };
        }

        Streams.Raise(UiEvent.OffersUpdated);
    }

    /// <summary>The offers that are available now.</summary>
    /// <param name="popupSorting">
    /// Whether offers that the player hasn't seen come first, as for windows that open by themselves.
    /// </param>
    public List<OfferInfo> GetOrderedOffers(bool popupSorting)
    {
        var now = time.UtcNow;
        var offers = Offers.Values.Where(offer => offer.Cooldown < now && offer.FinishTime > now && !IsWatchedUp(offer)).ToList();
        if (!popupSorting)
        {
            return [.. offers.OrderByDescending(GetPriority).ThenBy(static offer => offer.FinishTime)];
        }

        offers.Shuffle();
        return
        [
            .. offers.OrderBy(offer => offer.IsViewed(this)).ThenBy(static offer => offer.FinishTime)
                .ThenByDescending(GetPriority),
        ];

        static int GetPriority(OfferInfo offer) => offer.OfferStatic?.Priority ?? 0;
    }

    /// <param name="dailyOffers">One offer for each slot.</param>
    public void UpdateDailyOffers(Amf dailyOffers)
    {
        DailyOffers.Clear();
        foreach (Amf data in dailyOffers)
        {
            DailyOffers.Add(new DailyOffersState(
                data.GetInt("offerId"), data.GetBool("bought"), new Bonus(Storage, data["bonusElement"])));
        }

        var (now, settings) = (time.UtcNow, Storage.OffersSettings);
        var next = now < settings.DailyOffersResetAfterTime
            ? settings.DailyOffersResetAfterTime
            : now.Date + DailyOffersMargin + settings.ResetMinutes;
        while (now > next)
        {
            next = next.AddDays(1);
        }

        DailyOffersResetTime.Value = next;
        Streams.Raise(SyncEvent.DailyOffersUpdated);
    }

    /// <summary>
    /// Calls back when the player can no longer buy a daily offer, because it was replaced, for example at midnight, or
    /// bought on another device.
    /// </summary>
    /// <param name="slot">Position among the daily offers, starting with 1; 0 or less for items that don't end.</param>
    /// <param name="shown">The reward that the player sees; null if every reward of the offer counts.</param>
    public IDisposable FollowDailyOffer(int offerId, int slot, Bonus? shown, Action onEnded)
    {
        return slot <= 0 ? Disposable.Empty : Streams.Subscribe(SyncEvent.DailyOffersUpdated, () =>
        {
            if (!IsForSale())
            {
                onEnded();
            }
        });

        bool IsForSale() =>
            DailyOffers.Where(state => Storage.Offers.ContainsKey(state.OfferId)).ElementAtOrDefault(slot - 1) is { IsBought: false } state
            && state.OfferId == offerId && (shown == null || state.Contains(shown));
    }

    public bool HasFreeOffer()
    {
        foreach (var offer in DailyOffers)
        {
            if (!offer.IsBought && Storage.Offers.GetValueOrDefault(offer.OfferId) is { PriceAsInGame.Data.Money: <= 0 })
            {
                return true;
            }
        }

        return false;
    }

    public void UpdatePurchasedBankItems(Amf items)
    {
        PurchasedBankItems.Clear();
        foreach (var (id, _) in items.Content)
        {
            PurchasedBankItems.Add(id.ToInt());
        }

        Streams.Raise(SyncEvent.PurchasedBankItemsUpdated);
    }

    /// <summary>Whether the player can pay for one of the chests that are sold for keys.</summary>
    public bool HasPurchasableKeysLootbox() => MobileBankItems
        .GetChestItemsAllowed(Storage, this, [MobileBankItems.BehaviourE.keys])
        .Exists(item => item.PriceAsInGame is { } price && IsMoneyEnough(price));

    /// <param name="chests">
    /// All chests whose contents are decided but not yet given to the player, by bank item id.
    /// </param>
    /// <param name="isPurchasedNow">Whether the player has just bought one of the chests.</param>
    public void UpdateBankChests(Amf chests, bool isPurchasedNow)
    {
        BankLootboxesInProgress.Clear();
        foreach (var (key, data) in chests.Content)
        {
            var id = key.ToInt();
            if (!Storage.MobileBankItems.ContainsKey(id))
            {
                Log.Warning($"Storage does not contain bank item with id {id}");
                continue;
            }

            BankLootboxesInProgress[id] = new BankLootboxInfo(data, Storage, isPurchasedNow);
            Log.Info($"{BankLootboxesInProgress[id]}");
        }

        Streams.Raise(SyncEvent.BankChestsUpdated);
    }

    /// <summary>A chest that the player has bought but not taken yet; null if there is none.</summary>
    public BankLootboxInfo? GetLootboxToShow() => BankLootboxesInProgress.Values.FirstOrDefault(
        static chest => chest.Type is BankLootboxInfo.ChestType.Choice or BankLootboxInfo.ChestType.Replace);

    public BankLootboxInfo? GetLuckLootbox() =>
        BankLootboxesInProgress.Values.FirstOrDefault(static chest => chest.Type == BankLootboxInfo.ChestType.Fortune);

    /// <summary>
    /// Whether the contents of the luck chest must be requested from the server. They change every day.
    /// </summary>
    public bool NeedUpdateFortuneLootbox() => GetLuckLootbox() is not { } chest || !chest.GenerationTime.IsToday(time);

    public void UpdateLuckLootbox(int bankItemId, Action<BankLootboxInfo>? callback = null) =>
        new BankLuckLootboxInitCommand(bankItemId)
        {
            OnSuccess = reply =>
            {
                if (!reply.ContainsKey("data") || !reply["data"].ContainsKey("bankChests"))
                {
                    return;
                }

                UpdateBankChests(reply["data"]["bankChests"], isPurchasedNow: false);
                if (GetLuckLootbox() is { } chest)
                {
                    callback?.Invoke(chest);
                }
            },
        }.Send();

    /// <summary>Whether the player has watched all videos that the offer costs.</summary>
    private static bool IsWatchedUp(OfferInfo offer)
    {
        if (offer is not AdOfferInfo { OfferStatic: { TypeIsAd: true, PriceAsAd: { } price } } ad || ad.AdCount < price.Value)
        {
            return false;
        }

        Log.Info($"UserInfo::GetCurrentOffersList ad count: {ad.AdCount} / {price.Value} for offer {ad.OfferId}");
        return true;
    }
}
