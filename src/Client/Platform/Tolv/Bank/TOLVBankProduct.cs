using Kesh.Content.Economy;

namespace Kesh.Client.Platform.Tolv.Bank;

public enum TOLVBankProductType { Consumable = 0, NonConsumable = 1, Subscription = 2 }

/// <summary>A product as the store currently sells it.</summary>
public sealed record TOLVBankProduct : IBankProduct
{
    /// <summary>The store's id of the product.</summary>
    public string Sku { get; init; } = "";

    public TOLVBankProductType ProductType { get; init; }

    public string? Price { get; init; }

    /// <summary>Price without a discount.</summary>
    public string? OriginalPrice { get; init; }

    public long PriceMicros { get; init; }

    public long OriginalPriceMicros { get; init; }

    public string? Currency { get; init; }

    /// <summary>Price of the first periods of a subscription; null if it is missing or can't be read.</summary>
    public TOLVIntroductoryPrice? Introductory { get; init; }

    /// <summary>Id of the purchase that delivers the product; null if the product is only offered.</summary>
    public string? TransactionId { get; init; }

    /// <summary>Text that the game has attached to the purchase; null if there is none.</summary>
    public string? DeveloperPayload { get; init; }

    public string Title { get; init; } = "";

    public string Description { get; init; } = "";
}
