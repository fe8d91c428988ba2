using System.Text.Json;

namespace Kesh.Client.Platform.Tolv.Bank;

/// <summary>Lists the products that the game wants to know about.</summary>
public sealed class TOLVBankProductsRequest
{
    public List<string> RequestedConsumablesIdentifiers { get; } = [];

    public List<string> RequestedNonConsumablesIdentifiers { get; } = [];

    public List<string> RequestedSubscriptionsIdentifiers { get; } = [];

    public void Add(string sku, TOLVBankProductType type) => (type switch
    {
        TOLVBankProductType.NonConsumable => RequestedNonConsumablesIdentifiers,
        TOLVBankProductType.Subscription => RequestedSubscriptionsIdentifiers,
        _ => RequestedConsumablesIdentifiers,
    }).Add(sku);

    internal string ToText()
    {
        return $"[{string.Join(',', [
            .. RequestedConsumablesIdentifiers.Select(static sku => Describe(sku, "cons")),
            .. RequestedNonConsumablesIdentifiers.Select(static sku => Describe(sku, "noncons")),
            .. RequestedSubscriptionsIdentifiers.Select(static sku => Describe(sku, "subs")),
        ])}]";

        static string Describe(string sku, string type) => $$"""{"sku": {{JsonSerializer.Serialize(sku)}}, "type": "{{type}}"}""";
    }
}

/// <param name="ValidProducts">Products that the store sells.</param>
/// <param name="InvalidProductsIds">Ids that the store doesn't know.</param>
/// <param name="RequestError">Error of the whole request; null if it succeeded.</param>
public sealed record TOLVBankProductsResponce(
    List<TOLVBankProduct> ValidProducts, List<string> InvalidProductsIds, TOLVError? RequestError);
