using System.Text.Json.Nodes;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <summary>Sells whatever the game asks for, without money: the player says yes or no.</summary>
internal sealed class PhoneStore
{
    /// <summary>As other stores number their errors.</summary>
    private const int UnknownItem = 4;

    private readonly HashSet<string> _products = [];
    private IJavaObject? _listener;
    private int _purchases;

    public IJavaObject Service => field ??= new JavaObject("TOLVBilling")
    {
        ["setDelegateEx"] = args => _listener = (IJavaObject?)args[0],
        ["isBillingAvailable"] = static args => args is [_, IJavaObject callback] ? callback.Call("onAvailable", true) : true,
        ["requestProductsInfo"] = args => Describe(JsonNode.Parse((string)args[0]!)!.AsArray()),
        ["buyItem"] = args => Sell((IJavaObject)args[0]!),
        ["autoRestoreTransactions"] = _ => _listener?.Call("onTransactionsRestoreCompleted"),
    };

    public static IJavaObject CreateRequest(object?[] arguments) => new JavaObject("TOLVBankPurchaseRequest")
    {
        ["getSku"] = _ => arguments[0],
        ["getPayload"] = _ => arguments.ElementAtOrDefault(1),
        ["setOldSubscriptionIdentifier"] = static _ => null,
        ["setObfuscatedAccountId"] = static _ => null,
        ["setObfuscatedProfileId"] = static _ => null,
    };

    private static JavaObject CreateList(IReadOnlyList<object?> items) => new("TOLVList")
    {
        ["size"] = _ => items.Count,
        ["get"] = args => items[(int)args[0]!],
    };

    private static JavaObject CreateProduct(string sku, string type) => new("TOLVBankItem")
    {
        ["sku"] = _ => sku,
        ["type"] = _ => type,
        ["price"] = static _ => "0",
        ["originalPrice"] = static _ => "0",
        ["getPriceMicros"] = static _ => 0L,
        ["originalPriceMicros"] = static _ => 0L,
        ["getCurrency"] = static _ => "",
        ["title"] = _ => sku,
        ["description"] = static _ => "",
    };

    private object? Describe(JsonArray asked)
    {
        var found = asked.Select(static product => CreateProduct((string)product!["sku"]!, (string)product["type"]!)).ToList();
        _products.UnionWith(found.Select(static product => product.Text("sku")));
        return _listener?.Call("onReceiveProductsResponce", new JavaObject("TOLVBankProductsResponce")
        {
            ["getValidItems"] = _ => CreateList(found),
            ["getInvalidItems"] = static _ => CreateList([]),
            ["isError"] = static _ => false,
        });
    }

    private object? Sell(IJavaObject request)
    {
        var sku = request.Text("getSku");
        if (!_products.Contains(sku))
        {
            return Answer("onReceiveFailedPurchase", new JavaObject("TOLVError")
            {
                ["getErrorCode"] = static _ => UnknownItem,
                ["getErrorText"] = _ => $"The store has no {sku}",
                ["getDomain"] = static _ => null,
            });
        }

        ScreenType.PhoneStore.Open(new StoreQuestion(
            sku, isBought => Answer(isBought ? "onReceiveSuccessfullPurchase" : "onReceiveCancelledPurchase", null)));
        return null;

        object? Answer(string call, IJavaObject? error) => _listener?.Call(call, new JavaObject("TOLVBankPurchaseResult")
        {
            ["getProductIdentifier"] = _ => sku,
            ["getDeveloperPayload"] = _ => request.Call("getPayload"),
            ["getPurchaseItem"] = _ => CreateProduct(sku, "cons"),
            ["isError"] = _ => error != null,
            ["getError"] = _ => error,
            ["getTransaction"] = _ => call == "onReceiveSuccessfullPurchase" ? CreateTransaction() : null,
        });
    }

    private JavaObject CreateTransaction()
    {
        var (id, isFirst) = (Guid.NewGuid().ToString("N"), _purchases++ == 0);
        return new JavaObject("TOLVBankTransaction")
        {
            ["getTransactionIdentifier"] = _ => id,
            ["isFirstForApplication"] = _ => isFirst,
            ["isFirstForUser"] = _ => isFirst,
            ["isFirstForDevice"] = _ => isFirst,
            ["getRawPurchaseResult"] = static _ => "",
            ["getSignature"] = static _ => "",
        };
    }
}
