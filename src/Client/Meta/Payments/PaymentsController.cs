using System.Diagnostics.CodeAnalysis;
using Kesh.Client.Foundation;
using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Client.User.Shop;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Payments;

/// <summary>
/// Carries out purchases of bank items and offers. For the game's currency, it sends a command to the server. For real
/// money, the player pays in the store first, except in builds for developers.
/// </summary>
/// <remarks>
/// After <c>UiEvent.BuyConsumable</c>, the callback in the event's data has to show the rewards. After
/// <c>UiEvent.BuyConsumableBankItem</c>, this class shows them, except for a single amount of money, which
/// <c>PurchaseConfirmContext.OnSuccess</c> has to show.
/// </remarks>
public sealed class PaymentsController : IStorageUser, IDisposable
{
    private readonly UserInfo _userInfo;
    private readonly TolvBankManager _tolvBankManager;
    private readonly PurchaseOutcome _outcome;
    private readonly string _storePlatform = BuildConfig.StorePlatform.ToString().ToLowerInvariant();
    private readonly Dictionary<int, Action<bool, IBankItem?, List<BonusInfo>>> _resultCallbacks = [];

    /// <summary>Purchases that were paid in the store but not delivered by the server yet, by item id.</summary>
    private readonly Dictionary<int, TOLVBankPurchaseResult> _paid = [];
    private readonly CompositeDisposable _subscriptions = [];
    private Storage? _storage;

    public PaymentsController(UserInfo userInfo, TolvBankManager tolvBankManager, PurchaseOutcome outcome)
    {
        (_userInfo, _tolvBankManager, _outcome) = (userInfo, tolvBankManager, outcome);
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(SyncEvent.UserAuthorized, UpdateProducts),
            Streams.Subscribe<PaymentData>(UiEvent.BuyConsumable, OnBuyConsumable),
            Streams.Subscribe<PurchaseConfirmContext>(UiEvent.BuyConsumableBankItem, OnBuyConsumableBankItem),
            Streams.Subscribe<Amf>(SyncEvent.EsrvPaymentResult, OnEsrvPaymentResult),
            Streams.Subscribe<TOLVBankPurchaseResult>(SyncEvent.TolvBankPurchaseSuccess, OnTolvBankPurchaseSuccess),
            Streams.Subscribe<TOLVBankPurchaseResult>(SyncEvent.TolvBankPurchaseFailed, OnTolvBankPurchaseFailed),
            Streams.Subscribe<TOLVBankPurchaseResult>(SyncEvent.TolvBankPendingPurchase, static _ => ScreenType.Waiting.Close()),
            Streams.Subscribe<TOLVBankPurchaseResult>(SyncEvent.TolvBankCancelPurchase, OnTolvBankCancelPurchase));
    }

    public static BankLootboxInfo ParseBankLootbox(Amf data, string key, Storage storage) => new(data[key], storage, isPurchasedNow: true);

    public void SetStorage(Storage storage) => _storage = storage;

    /// <summary>Returns the bank item or offer with this id. Bank items take precedence.</summary>
    public IBankItem? GetItemById(int id) =>
        _storage?.MobileBankItems.GetValueOrDefault(id) ?? (IBankItem?)_storage?.Offers.GetValueOrDefault(id);

    public void Dispose() => _subscriptions.Dispose();

    /// <summary>
    /// Called when the player has logged in after a start or reload. Requests the store's prices, and forgets the
    /// callbacks of earlier purchases, because their windows are gone.
    /// </summary>
    private void UpdateProducts()
    {
        _resultCallbacks.Clear();
        _paid.Clear();
        if (_storage == null)
        {
            return;
        }

        var items = _storage.MobileBankItems.Values.Concat<IBankItem>(_storage.Offers.Values).ToList();
        items.ForEach(item => item.InitializeByPlatform(_storePlatform));
        _tolvBankManager.UpdateProducts(items.FindAll(static item => item.ExternalPrice is { IsEmpty: false }));
    }

    private void OnBuyConsumableBankItem(PurchaseConfirmContext context) => OnBuyConsumable(new PaymentData(
        context.ItemToPurchase, context.Slot,
        (isBought, item, bonuses) => _outcome.OnBuyComplete(isBought, item ?? context.ItemToPurchase, bonuses, context.OnSuccess))
    {
        Shown = context.Bonus,
    });

    private void OnBuyConsumable(PaymentData data)
    {
        if (data.Callback != null)
        {
            _resultCallbacks[data.Item.ItemId] = data.Callback;
        }

        if (data.Item.InternalPrice == null)
        {
            BeginBuyConsumableExternal(data.Item);
        }
        else
        {
            BeginBuyConsumableInGame(data.Item, data.SlotId, data.Shown?.DataAsCard?.CardId?.Id ?? 0);
        }
    }

    private void BeginBuyConsumableInGame(IBankItem item, int slot, int cardId)
    {
        GameCommandBase command = slot > 0 ? new DailyOfferPurchaseCommand(item.ItemId, slot, cardId)
            : item.IsOffer ? new PurchaseOfferCommand(item.ItemId)
            : new PurchaseBankItemCommand(item.ItemId);

        // If no reply comes in time, the purchase hasn't failed, because the command is sent again automatically.
        command.OnError = error => Fail(
            item, $"#bank# error: {error}", error == OutdatedPriceNotice.Error ? OutdatedPriceNotice.Phrase : "Purchase_refused");
        command.OnSuccess = reply =>
        {
            if (reply.GetInt("errcode") > 0)
            {
                Fail(item, $"#bank# error: #{reply.GetInt("errcode")}, {reply.GetString("err")}", "Purchase_refused");
            }
            else if (!reply.ContainsKey("data"))
            {
                Fail(item, $"#bank# error no bonusLog for item {item.ItemId} in response", "Purchase_refused");
            }
            else if (slot > 0)
            {
                TakeDailyOffer(item, reply["data"]);
            }
            else
            {
                TakeItem(item, reply["data"]);
            }
        };
        command.Send();
    }

    private void TakeDailyOffer(IBankItem item, Amf data)
    {
        NotifyPaymentResult(item.ItemId, isBought: true, ReadBonuses(data, "bonusLogs"));
        if (data.ContainsKey("dailyOffers"))
        {
            _userInfo.UpdateDailyOffers(data["dailyOffers"]);
        }
    }

    private void TakeItem(IBankItem item, Amf data)
    {
        if (data.ContainsKey("reward"))
        {
            NotifyPaymentResult(item.ItemId, isBought: true, ReadBonuses(data, "reward"));
        }
        else
        {
            if (data.ContainsKey("bonusLog"))
            {
                NotifyPaymentResult(item.ItemId, isBought: true, ReadBonuses(data, "bonusLog"));
            }

            if (data.ContainsKey("bankChests"))
            {
                _userInfo.UpdateBankChests(data["bankChests"], isPurchasedNow: true);
                if (!data.ContainsKey("bonusLog") && _userInfo.GetLootboxToShow() is { } chest)
                {
                    NotifyPaymentResult(item.ItemId, isBought: true, chest.Bonuses);
                }
            }
        }

        if (data.ContainsKey("offers"))
        {
            _userInfo.UpdateOffers(data["offers"]);
        }

        RememberPurchase(item.ItemId);
    }

    private void BeginBuyConsumableExternal(IBankItem item)
    {
        if (!BuildConfig.IsStoreBuild())
        {
            BuyConsumableViaDebugPayment(item);
        }
        else if (item.ExternalPrice is not { IsEmpty: false } price)
        {
            Fail(item, $"#bank# empty ExternalPrice for product: {item.ItemId}", "Purchase_no_price");
        }
        else if (!price.IsActual || price.IsInvalid)
        {
            Fail(item, $"#bank# cant find product with sku: {price.RateId}", "Purchase_no_price");
        }
        else if (item.PendingPurchaseProperty.Value)
        {
            // Don't call the callback yet: it gets the result of the purchase that is still on its way.
            ScreenType.Waiting.Close();
            _outcome.TellPending();
        }
        else
        {
            ScreenType.Waiting.Open(unique: true);
            _tolvBankManager.BuyConsumable(price, new PaymentContext(_userInfo.Id.Value, item.ItemId, item.IsOffer ? item.ItemId : 0));
        }
    }

    private void BuyConsumableViaDebugPayment(IBankItem item) =>
        new DebugPaymentCommand(item.ItemId, item.ExternalPrice?.Platform?.Code ?? _storePlatform)
        {
            OnSuccess = reply =>
            {
                if (reply.GetInt("errcode") > 0)
                {
                    Fail(item, $"#bank# error: #{reply.GetInt("errcode")}, {reply.GetString("err")}", "Purchase_refused");
                }
            },
            OnError = error => Fail(item, $"#bank {error}", "Purchase_refused"),
        }.Send();

    /// <summary>
    /// Called when the player has paid. Asks the server for the items. If the game crashes before they are delivered,
    /// the store reports the purchase again at the next start.
    /// </summary>
    private void OnTolvBankPurchaseSuccess(TOLVBankPurchaseResult result)
    {
        if (!TryFind(result, out var item))
        {
            // If this player made the purchase, refund it, because its item no longer exists. Otherwise, keep it open,
            // so that the player who made it gets the items at their next login on this device.
            if (PaymentContext.FromJson(result.DeveloperPayload)?.UserId == _userInfo.Id.Value)
            {
                _tolvBankManager.FinishPurchase(result, isDelivered: false);
            }

            ScreenType.Waiting.Close();
            return;
        }

        _paid[item.ItemId] = result;
        item.PendingPurchaseProperty.Value = true;
        new BankPendingAddCommand(item.ItemId, result.Transaction?.TransactionIdentifier ?? "")
        {
            OnError = error =>
            {
                item.PendingPurchaseProperty.Value = false;
                Finish(item.ItemId, isDelivered: false);
                Fail(item, $"#bank# error: {error}", "Purchase_refused");
            },
        }.Send();
    }

    private void OnTolvBankPurchaseFailed(TOLVBankPurchaseResult result)
    {
        if (TryFind(result, out var item))
        {
            ResetPending(item);
            Fail(item, null, result.Error?.Description);
        }
        else
        {
            ScreenType.Waiting.Close();
        }
    }

    private void OnTolvBankCancelPurchase(TOLVBankPurchaseResult result)
    {
        ScreenType.Waiting.Close();
        if (TryFind(result, out var item))
        {
            ResetPending(item);
            NotifyPaymentResult(item.ItemId, isBought: false, []);
        }
    }

    private void OnEsrvPaymentResult(Amf data)
    {
        ScreenType.Waiting.Close();
        var isBankItem = data.ContainsKey("rateId");
        var id = data.GetInt(isBankItem ? "rateId" : "offerId");
        if (id <= 0)
        {
            return;
        }

        if (isBankItem)
        {
            RememberPurchase(id);
        }

        Finish(id, isDelivered: true);
        if (GetItemById(id) is { } item)
        {
            ResetPending(item);
        }

        NotifyPaymentResult(id, isBought: true, ReadBonuses(data, "bonusLogs"));
    }

    private void Finish(int itemId, bool isDelivered)
    {
        if (_paid.Remove(itemId, out var purchase))
        {
            _tolvBankManager.FinishPurchase(purchase, isDelivered);
        }
    }

    private void ResetPending(IBankItem item)
    {
        new BankPendingRemoveCommand(item.ItemId).Send();
        item.PendingPurchaseProperty.Value = false;
    }

    private void RememberPurchase(int id)
    {
        if (!_userInfo.PurchasedBankItems.Contains(id))
        {
            _userInfo.PurchasedBankItems.Add(id);
            Streams.Raise(SyncEvent.PurchasedBankItemsUpdated);
        }
    }

    private List<BonusInfo> ReadBonuses(Amf data, string key) => BonusLogInfo.TryGetBonusLogAsStorageBonuses(key, data, _storage!);

    /// <summary>
    /// Finds the item of a purchase. Returns false if another player made the purchase or the item no longer exists.
    /// </summary>
    private bool TryFind(TOLVBankPurchaseResult result, [NotNullWhen(true)] out IBankItem? item)
    {
        var context = PaymentContext.FromJson(result.DeveloperPayload);
        item = context?.UserId == _userInfo.Id.Value ? GetItemById(context.ItemId) : null;
        return item != null;
    }

    /// <param name="log">Message for the log, or null.</param>
    /// <param name="phrase">Code of a phrase for the player, or a text from the store.</param>
    private void Fail(IBankItem item, string? log, string? phrase)
    {
        if (log != null)
        {
            Log.Error(log);
        }

        ScreenType.Waiting.Close();
        NotifyPaymentResult(item.ItemId, isBought: false, []);
        _outcome.TellFailure(item, phrase).Forget("#bank# Telling of a refused purchase");
    }

    /// <summary>
    /// Called when a purchase has ended. Updates the player's data if it succeeded, and passes the result to the
    /// purchase's callback. Without a callback, the rewards appear later at home.
    /// </summary>
    private void NotifyPaymentResult(int itemId, bool isBought, List<BonusInfo> bonuses)
    {
        var item = GetItemById(itemId);
        if (isBought)
        {
            _outcome.Book(item, bonuses);
        }

        if (_resultCallbacks.Remove(itemId, out var callback))
        {
            callback(isBought, item, bonuses);
        }
        else if (isBought)
        {
            _outcome.ShowLater(item, bonuses);
        }
    }
}
