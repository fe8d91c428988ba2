using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Facebook;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Payments;

/// <summary>The connection to the store for real money: loads its products and prices, and buys them.</summary>
public sealed class TolvBankManager(UserInfo userInfo, SessionManager sessionManager, Auth auth, ServerTime time)
    : IStorageUser, TOLVBankDelegateEx, IDisposable
{
    private const float PRODUCTS_REFRESH_INTERVAL = 10f;

    private Storage? _storage;
    private TOLVBank? _tolvBank;

    /// <summary>
    /// Items that still need their prices; null before the first request and after the store has sent the prices.
    /// </summary>
    private List<IBankItem>? _bankItems;
    private CancellationTokenSource _loading = new();

    /// <summary>Whether the store has sent its products. There may be none.</summary>
    public bool ProductsLoaded { get; private set; }

    public void SetStorage(Storage storage) => _storage = storage;

    /// <summary>Chooses the store for the player's country and loads the prices.</summary>
    public void UpdateProducts(List<IBankItem> items)
    {
        Log.Info("#bank# UpdateProducts");
        _loading.Cancel();
        _loading = new CancellationTokenSource();
        (_bankItems, ProductsLoaded) = (items, false);
        var isEnabled = sessionManager.Session?.Platform?.IsBnPaymentsEnable == true;
        var isCountry = _storage?.MobileBank.BnMobileCountries.Contains(auth.Country) == true;
        Log.Info($"#bank# IsBnPayments {isEnabled} and contains country {isCountry}");
        if ((isEnabled && isCountry) || BuildConfig.IsBnsBuild())
        {
            Log.Info("#bank# Brennic bank was enabled");
            _tolvBank = TOLVBrennicBank.getInstance();
        }
        else
        {
            _tolvBank = TOLVBank.getInstance();
        }

        if (BuildConfig.IsStoreBuild())
        {
            CheckProductsLoading(_loading.Token).Forget("#bank# Asking for the products");
        }
        else
        {
            RequestFakeProducts();
        }
    }

    /// <summary>Starts a purchase. The store asks the player to pay, and events report the result.</summary>
    public void BuyConsumable(ExternalStores.ExternalStoresInfo.ExternalStore price, PaymentContext context) =>
        _tolvBank?.purchaseProduct(new TOLVBankPurchaseRequest(((TOLVBankProduct)price.BankProduct!).Sku, context.GetJson()));

    /// <summary>
    /// Tells the store that a purchase has ended. If it wasn't delivered, the store refunds it. Until this call, the
    /// store reports the purchase again at every start and reload.
    /// </summary>
    public void FinishPurchase(TOLVBankPurchaseResult purchase, bool isDelivered)
    {
        if (purchase.Transaction is { } transaction)
        {
            _tolvBank?.finishPurchase(transaction, isDelivered);
        }

        // Report the purchase to Facebook only after the store knows that it was delivered. Otherwise, the store could
        // repeat it, and it would be counted twice. Both calls are queued, so they run in this order.
        if (isDelivered && purchase.Product is { } product)
        {
            TOLVDoOnMainThread.Execute(() => FacebookUtils.ProcessPurchase(product, userInfo, time.UtcNow));
        }
    }

    public bool IsBankAvailable() => _tolvBank?.isBankAvailable() == true;

    public void IsBankAvailable(Action<bool> callback)
    {
        if (_tolvBank == null)
        {
            callback(false);
        }
        else
        {
            _tolvBank.isBankAvailable(callback);
        }
    }

    public void Dispose() => _loading.Cancel();

    public void onReceiveProductsResponce(TOLVBankProductsResponce response) => OnReceiveProducts(response.ValidProducts);

    public void onReceiveProductsError(TOLVBankProductsResponce response)
    {
        LogTolvError("onReceiveProductsError", response.RequestError);
        Streams.Raise(SyncEvent.TolvBankProductLoadingFailed, response.RequestError!);
    }

    public void onReceiveSucessfullPurchase(TOLVBankPurchaseResult result)
    {
        Log.Info($"#bank# onBankPurchaseSuccess: {result.Product}");
        Streams.Raise(SyncEvent.TolvBankPurchaseSuccess, result);
    }

    public void onReceiveFailedPurchase(TOLVBankPurchaseResult result)
    {
        LogTolvError($"onReceiveFailedPurchase {result.Product}", result.Error);
        Streams.Raise(SyncEvent.TolvBankPurchaseFailed, result);
    }

    public void onReceivePendingPurchase(TOLVBankPurchaseResult result)
    {
        Log.Info($"#bank# onBankPurchasePending {result.Product}");
        Streams.Raise(SyncEvent.TolvBankPendingPurchase, result);
    }

    public void onReceiveCancelledPurchase(TOLVBankPurchaseResult result)
    {
        Log.Info($"#bank# onReceiveCancelledPurchase {result.Product}");
        Streams.Raise(SyncEvent.TolvBankCancelPurchase, result);
    }

    public void onTransactionsRestoreCompleted() => Log.Info("#bank# onTransactionsRestoreCompleted");

    private static void LogTolvError(string source, TOLVError? error)
    {
        if (error != null)
        {
            Log.Error($"#bank# {source}: code: {error.Code} description: {error.Description}");
        }
    }

    private async Task CheckProductsLoading(CancellationToken stop)
    {
        RequestRealProducts();
        while (!ProductsLoaded)
        {
            await Waits.WaitSecondsRealtime(PRODUCTS_REFRESH_INTERVAL, stop);
            RequestRealProducts();
        }
    }

    private void RequestRealProducts()
    {
        if (ProductsLoaded || !TOLVService.getInstance().IsInitialized || !IsBankAvailable())
        {
            return;
        }

        var request = new TOLVBankProductsRequest();
        foreach (var sku in _bankItems!.Select(static item => item.ExternalPrice!.RateId).Distinct())
        {
            request.Add(sku, TOLVBankProductType.Consumable);
        }

        _tolvBank!.DelegateExtended = this;
        _tolvBank.autoRestorePurchase(true);
        _tolvBank.requestProductsInfo(request);
    }

    /// <summary>
    /// Shows the name of the platform instead of prices, because builds for developers don't use the store.
    /// </summary>
    private void RequestFakeProducts() => OnReceiveProducts(
        [.. _bankItems!.Select(static item => item.ExternalPrice!).DistinctBy(static price => price.RateId)
            .Select(static price => new TOLVBankProduct { Sku = price.RateId, Price = $"<{price.Platform?.Code}>" })]);

    private void OnReceiveProducts(List<TOLVBankProduct> products)
    {
        ProductsLoaded = true;
        if (products.Count == 0)
        {
            Log.Warning("#bank# No product found in response");
            return;
        }

        Log.Info($"#bank# TOLVBankProduct list: {string.Concat(products)}");
        var bySku = products.DistinctBy(static product => product.Sku).ToDictionary(static product => product.Sku);
        foreach (var price in (_bankItems ?? []).Select(static item => item.ExternalPrice!))
        {
            var isKnown = bySku.TryGetValue(price.RateId, out var product);
            price.UpdatePrice(product ?? new TOLVBankProduct { Price = "<color=red> <tolv err>" }, !isKnown);
        }

        _bankItems = null;
        Streams.Raise(SyncEvent.TolvBankProductLoaded);
    }
}
