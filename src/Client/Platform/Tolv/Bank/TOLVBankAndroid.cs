/*
 * Passes the game's store requests to a billing service on the phone and brings the answers back
 * as C# records. The constructor registers one listener for the lifetime of the service; its
 * entries convert the Java arguments and go through Post, which calls DelegateExtended on the main
 * thread. Answers to purchases and product requests therefore arrive at the delegate, not at the
 * caller, and only the availability check takes its own callback. Most requests also go through
 * TOLVDoOnMainThread before they reach the service.
 */
namespace Kesh.Client.Platform.Tolv.Bank;

internal sealed class TOLVBankAndroid : TOLVBank
{
    private const string Package = "ru.vantel.tolvservice";

    /// <summary>
    /// Null if the phone returned no object for the billing class. Requests then do nothing, and no
    /// answer or callback follows.
    /// </summary>
    private readonly IJavaObject? _java;

    /// <param name="billing">Name of the store's class on the phone.</param>
    public TOLVBankAndroid(string billing)
    {
        _java = JavaBridge.Current.CallStatic(billing, "getInstance") as IJavaObject;
        // The keys are the names that the Java side calls, so they must keep their exact spelling,
        // even where the delegate's own method is spelled differently: JavaObject throws
        // MissingMethodException for a name that has no entry.
        _java?.Call("setDelegateEx", new JavaObject($"{Package}.TOLVBillingDelegateEx")
        {
            ["onReceiveProductsResponce"] = args => TellProducts(args[0], static (game, response) => game.onReceiveProductsResponce(response)),
            ["onReceiveProductsError"] = args => TellProducts(args[0], static (game, response) => game.onReceiveProductsError(response)),
            ["onReceiveSuccessfullPurchase"] = args => Tell(args[0], static (game, result) => game.onReceiveSucessfullPurchase(result)),
            ["onReceiveFailedPurchase"] = args => Tell(args[0], static (game, result) => game.onReceiveFailedPurchase(result)),
            ["onReceivePendingPurchase"] = args => Tell(args[0], static (game, result) => game.onReceivePendingPurchase(result)),
            ["onReceiveCancelledPurchase"] = args => Tell(args[0], static (game, result) => game.onReceiveCancelledPurchase(result)),
            ["onTransactionsRestoreCompleted"] = _ => Post(static game => game.onTransactionsRestoreCompleted()),
        });
    }

    /// <summary>
    /// Comparing with true turns a missing service, a null or a result that isn't a boolean into
    /// false.
    /// </summary>
    public override bool isBankAvailable() => _java?.Call("isBillingAvailable", JavaBridge.Current.CurrentActivity) is true;

    public override void isBankAvailable(Action<bool> callback) => _java?.Call(
        "isBillingAvailable",
        JavaBridge.Current.CurrentActivity,
        new JavaObject($"{Package}.TOLVBilling$TOLVBillingAvailableCallback")
        {
            ["onAvailable"] = args =>
            {
                // The argument is read before the switch to the main thread, so the posted action
                // holds a plain bool and no Java data.
                var isAvailable = args[0] is true;
                TOLVDoOnMainThread.Execute(() => callback(isAvailable));
                return null;
            },
        });

    /// <summary>
    /// ToText runs inside the posted action, so the request's lists must not change until it has
    /// run.
    /// </summary>
    public override void requestProductsInfo(TOLVBankProductsRequest request) =>
        TOLVDoOnMainThread.Execute(() => _java?.Call("requestProductsInfo", request.ToText()));

    public override void purchaseProduct(TOLVBankPurchaseRequest request) => TOLVDoOnMainThread.Execute(() =>
    {
        // A null or empty payload selects the constructor with one argument. For example, product
        // "gems" with payload "" gives ["gems"], and with payload "x" gives ["gems", "x"].
        object?[] arguments = string.IsNullOrEmpty(request.DeveloperPayload)
            ? [request.ProductIdentifier]
            : [request.ProductIdentifier, request.DeveloperPayload];
        var java = JavaBridge.Current.New($"{Package}.TOLVBillingEntities$TOLVBankPurchaseRequest", arguments);
        // These optional values must be set before buyItem, which receives the finished request
        // object.
        Set("setOldSubscriptionIdentifier", request.OldSubscriptionIdentifierToMoveFrom);
        Set("setObfuscatedAccountId", request.ObfuscatedAccountId);
        Set("setObfuscatedProfileId", request.ObfuscatedProfileId);
        _java?.Call("buyItem", java);

        // Skips null and empty values, so the Java request keeps its own default for them.
        void Set(string setter, string? value)
        {
            if (!string.IsNullOrEmpty(value))
            {
                java.Call(setter, value);
            }
        }
    });

    public override void autoRestorePurchase(bool isOn) =>
        TOLVDoOnMainThread.Execute(() => _java?.Call("autoRestoreTransactions", isOn));

    public override void finishPurchase(TOLVBankTransaction transaction, bool isDelivered) =>
        TOLVDoOnMainThread.Execute(() => _java?.Call("finishPurchase", transaction.TransactionIdentifier, isDelivered));

    /// <summary>
    /// Types other than "noncons" and "subs", including unknown ones, count as consumable. Micros
    /// become 0 unless the value is a boxed long; a boxed int doesn't match either.
    /// </summary>
    private static TOLVBankProduct ToProduct(IJavaObject item) => new()
    {
        Sku = item.Text("sku"),
        ProductType = item.Text("type") switch
        {
            "noncons" => TOLVBankProductType.NonConsumable,
            "subs" => TOLVBankProductType.Subscription,
            _ => TOLVBankProductType.Consumable,
        },
        Price = item.Text("price"),
        OriginalPrice = item.Text("originalPrice"),
        PriceMicros = item.Call("getPriceMicros") as long? ?? 0,
        OriginalPriceMicros = item.Call("originalPriceMicros") as long? ?? 0,
        Currency = item.Text("getCurrency"),
        Title = item.Text("title"),
        Description = item.Text("description"),
        Introductory = TOLVIntroductoryPrice.Read(
            item.Call("introductoryPrice") as string,
            item.Call("introductoryPriceMicros") as long? ?? 0,
            item.Call("introductoryPeriod") as string,
            item.Call("introductoryPriceCycles") as int? ?? 0),
        TransactionId = item.Call("transactionId") as string,
        DeveloperPayload = item.Call("developerPayload") as string,
    };

    /// <summary>
    /// The error is read only if isError returns true. Product and Transaction stay null if the
    /// service supplies no object for them, so receivers must check both.
    /// </summary>
    private static TOLVBankPurchaseResult ToResult(IJavaObject result) => new()
    {
        ProductIdentifier = result.Text("getProductIdentifier"),
        DeveloperPayload = result.Call("getDeveloperPayload") as string,
        Product = result.Call("getPurchaseItem") is IJavaObject item ? ToProduct(item) : null,
        Error = result.Call("isError") is true ? TOLVHelper.ToError(result.Call("getError")) : null,
        Transaction = result.Call("getTransaction") is not IJavaObject transaction
            ? null
            : new TOLVBankTransaction(transaction.Text("getTransactionIdentifier"))
            {
                IsFirstForApplication = transaction.Call("isFirstForApplication") is true,
                IsFirstForUser = transaction.Call("isFirstForUser") is true,
                IsFirstForDevice = transaction.Call("isFirstForDevice") is true,
                RawPurchaseInfo = transaction.Text("getRawPurchaseResult"),
                Signature = transaction.Text("getSignature"),
            },
    };

    /// <summary>
    /// Converts the whole answer before posting it. OfType drops nulls and entries of another type,
    /// so invalid items of "a" and null give just "a". Keep runs first in the posted action, so
    /// LoadedProducts already holds the new list when the delegate is told.
    /// </summary>
    private object? TellProducts(object? java, Action<TOLVBankDelegateEx, TOLVBankProductsResponce> tell)
    {
        var answer = (IJavaObject)java!;
        var response = new TOLVBankProductsResponce(
            [.. TOLVHelper.ToList(answer.Call("getValidItems")).OfType<IJavaObject>().Select(ToProduct)],
            [.. TOLVHelper.ToList(answer.Call("getInvalidItems")).OfType<string>()],
            answer.Call("isError") is true ? TOLVHelper.ToError(answer.Call("getError")) : null);
        return Post(game => tell(game, response), () => Keep(response.ValidProducts));
    }

    private object? Tell(object? java, Action<TOLVBankDelegateEx, TOLVBankPurchaseResult> tell)
    {
        var result = ToResult((IJavaObject)java!);
        return Post(game => tell(game, result));
    }

    /// <summary>
    /// before runs even if no delegate is set. DelegateExtended is read when the action runs, not
    /// when the answer arrives, so a delegate set in between still receives it. The null result is
    /// what the listener entries return to Java.
    /// </summary>
    private object? Post(Action<TOLVBankDelegateEx> tell, Action? before = null)
    {
        TOLVDoOnMainThread.Execute(() =>
        {
            before?.Invoke();
            if (DelegateExtended is { } game)
            {
                tell(game);
            }
        });
        return null;
    }
}
