/*
 * Answers the game through one listener, which setDelegateEx stores; while there is none, answers
 * are dropped. The game must first request product infos, because Sell refuses products that
 * Describe hasn't put into _offered. Sell then checks the purse, asks the player on a screen and,
 * after a yes, pays and reports the purchase. The purchase stays in the purse until finishPurchase
 * ends it, and until then Restore reports it again.
 */
using System.Text.Json.Nodes;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;
using Kesh.Core.Text;

namespace Kesh.Client.Platform.Phone;

/// <summary>
/// Sells products for play money, which is refilled every Monday. The player must confirm each purchase. Paid purchases
/// that the game hasn't finished are reported again on request.
/// </summary>
internal sealed class PhoneStore(PhoneShop shop, PhonePurse purse)
{
    /// <summary>Error codes. The game only logs them.</summary>
    private const int UnknownItem = 4;
    private const int TooLittleMoney = 6;

    /// <summary>The ISO code that is reserved for tests, because play money isn't a real currency.</summary>
    private const string Currency = "XTS";
    /// <summary>
    /// A price of 5 is reported as 5000000. The constant is a long so that the multiplication is
    /// too; in an int, prices above 2147 would overflow.
    /// </summary>
    private const long Micros = 1_000_000;

    /// <summary>
    /// Ids that the game has requested and the shop has. Nothing is removed, so a product once
    /// described stays on offer.
    /// </summary>
    private readonly HashSet<string> _offered = [];
    private IJavaObject? _listener;

    /// <summary>
    /// isBillingAvailable uses the callback if it is the second of two arguments, and otherwise
    /// returns true directly.
    /// </summary>
    public IJavaObject Service => field ??= new JavaObject("TOLVBilling")
    {
        ["setDelegateEx"] = args => _listener = (IJavaObject?)args[0],
        ["isBillingAvailable"] = static args => args is [_, IJavaObject callback] ? callback.Call("onAvailable", true) : true,
        ["requestProductsInfo"] = args => Describe(JsonNode.Parse((string)args[0]!)!.AsArray()),
        ["buyItem"] = args => Sell((IJavaObject)args[0]!),
        ["autoRestoreTransactions"] = _ => Restore(),
        ["finishPurchase"] = args =>
        {
            // Only a second argument of true counts as delivered; false or null leads to a refund.
            // An id that the purse no longer holds is ignored, so a repeated call can't refund
            // twice.
            purse.Finish((string)args[0]!, args[1] is true);
            return null;
        },
    };

    /// <summary>
    /// The payload is optional: with a single argument it is null.
    /// </summary>
    public static IJavaObject CreateRequest(object?[] arguments) => new JavaObject("TOLVBankPurchaseRequest")
    {
        ["getSku"] = _ => arguments[0],
        ["getPayload"] = _ => arguments.ElementAtOrDefault(1),
        ["setOldSubscriptionIdentifier"] = static _ => null,
        ["setObfuscatedAccountId"] = static _ => null,
        ["setObfuscatedProfileId"] = static _ => null,
    };

    private static string ToText(int price) => $"{price} <sprite name=button-small>";

    private static JavaObject CreateError(int code, string text) => new("TOLVError")
    {
        ["getErrorCode"] = _ => code,
        ["getErrorText"] = _ => text,
        ["getDomain"] = static _ => null,
    };

    /// <summary>
    /// The identifier is the purchase's id, by which finishPurchase finds it in the purse.
    /// </summary>
    private static JavaObject CreateTransaction(PhonePurchase purchase) => new("TOLVBankTransaction")
    {
        ["getTransactionIdentifier"] = _ => purchase.Id,
        ["isFirstForApplication"] = static _ => false,
        ["isFirstForUser"] = static _ => false,
        ["isFirstForDevice"] = static _ => false,
        ["getRawPurchaseResult"] = static _ => "",
        ["getSignature"] = static _ => "",
    };

    /// <param name="sku">The store's id of the product.</param>
    /// <param name="purchase">The paid purchase that delivers the product; null if there is none.</param>
    private JavaObject? CreateProduct(string sku, PhonePurchase? purchase) =>
        !shop.Products.TryGetValue(sku, out var product) ? null : new JavaObject("TOLVBankItem")
        {
            ["sku"] = _ => sku,
            ["type"] = static _ => "cons",
            ["price"] = _ => ToText(product.Price),
            ["originalPrice"] = _ => ToText(product.Price),
            ["getPriceMicros"] = _ => product.Price * Micros,
            ["originalPriceMicros"] = _ => product.Price * Micros,
            ["getCurrency"] = static _ => Currency,
            ["title"] = _ => product.GetTitle(BuiltinStorage.GetLanguageCode()),
            ["description"] = static _ => "",

            // This store has no subscriptions.
            ["introductoryPrice"] = static _ => null,
            ["introductoryPriceMicros"] = static _ => null,
            ["introductoryPeriod"] = static _ => null,
            ["introductoryPriceCycles"] = static _ => null,
            ["transactionId"] = _ => purchase?.Id,
            ["developerPayload"] = _ => purchase?.Payload,
        };

    /// <summary>
    /// If the game asks for a and b and the shop has only a, a becomes valid and b invalid. The
    /// offer is extended before the listener is called, so the listener may buy at once.
    /// </summary>
    private object? Describe(JsonArray asked)
    {
        var skus = asked.Select(static product => (string)product!["sku"]!).ToList();
        var found = skus.FindAll(shop.Products.ContainsKey);
        _offered.UnionWith(found);
        return _listener?.Call("onReceiveProductsResponce", new JavaObject("TOLVBankProductsResponce")
        {
            ["getValidItems"] = _ => PhoneList.Create(found.ConvertAll(sku => CreateProduct(sku, purchase: null))),
            ["getInvalidItems"] = _ => PhoneList.Create(skus.FindAll(sku => !shop.Products.ContainsKey(sku))),
            ["isError"] = static _ => false,
        });
    }

    private object? Sell(IJavaObject request)
    {
        var (sku, payload) = (request.Text("getSku"), request.Call("getPayload") as string);
        if (!_offered.Contains(sku))
        {
            return Answer("onReceiveFailedPurchase", sku, payload, CreateError(UnknownItem, $"The store has no {sku}"));
        }

        var product = shop.Products[sku];
        // A price equal to the remaining money passes: with 5 left, 5 is accepted and 6 is refused
        // before any screen opens.
        if (purse.Left < product.Price)
        {
            return Refuse();
        }

        ScreenType.PhoneStore.Open(new StoreQuestion(
            product.GetTitle(BuiltinStorage.GetLanguageCode()), ToText(product.Price), ToText(purse.Left),
            isYes =>
            {
                if (!isYes)
                {
                    Answer("onReceiveCancelledPurchase", sku, payload);
                }
                else if (purse.Pay(sku, product.Price, payload) is { } purchase)
                {
                    // Pay has already saved the purchase, so Restore can report it again if the
                    // game doesn't finish it.
                    Deliver(purchase);
                }
                else
                {
                    // Pay checks the money anew when the player answers, since the purse may have
                    // changed while the screen was open.
                    Refuse();
                }
            }));
        return null;

        object? Refuse() => Answer("onReceiveFailedPurchase", sku, payload, CreateError(
            TooLittleMoney, BuiltinStorage.GetPhrase("PhoneStore_poor").F(ToText(product.Price), ToText(purse.Left))));
    }

    private object? Restore()
    {
        // Purchases returns a list freshly read from the settings, so the listener may finish a
        // purchase during this loop without disturbing it.
        foreach (var purchase in purse.Purchases)
        {
            Deliver(purchase);
        }

        return _listener?.Call("onTransactionsRestoreCompleted");
    }

    private void Deliver(PhonePurchase purchase) =>
        Answer("onReceiveSuccessfullPurchase", purchase.Sku, purchase.Payload, purchase: purchase);

    /// <summary>
    /// A success carries a purchase, a failure an error, and a cancellation neither. So isError is
    /// false for a cancellation too, and only the name of the call tells it apart.
    /// </summary>
    private object? Answer(string call, string sku, string? payload, IJavaObject? error = null, PhonePurchase? purchase = null) =>
        _listener?.Call(call, new JavaObject("TOLVBankPurchaseResult")
        {
            ["getProductIdentifier"] = _ => sku,
            ["getDeveloperPayload"] = _ => payload,
            ["getPurchaseItem"] = _ => CreateProduct(sku, purchase),
            ["isError"] = _ => error != null,
            ["getError"] = _ => error,
            ["getTransaction"] = _ => purchase == null ? null : CreateTransaction(purchase),
        });
}
