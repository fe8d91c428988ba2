using Kesh.Content.Economy;

namespace Kesh.Client.Platform.Tolv.Bank;

public enum TOLVBankProductType { Consumable = 0, NonConsumable = 1, Subscription = 2 }

/// <summary>A product as the store sells it here and now.</summary>
public sealed record TOLVBankProduct : IBankProduct
{
    /// <summary>The store's name for it.</summary>
    public string Sku { get; init; } = "";

    public TOLVBankProductType ProductType { get; init; }

    public string? Price { get; init; }

    /// <summary>Before a discount.</summary>
    public string? OriginalPrice { get; init; }

    public long PriceMicros { get; init; }

    public long OriginalPriceMicros { get; init; }

    public string? Currency { get; init; }

    /// <summary>For subscriptions: what their first time costs, and how long that lasts.</summary>
    public TOLVIntroductoryPrice? Introductory { get; init; }

    /// <summary>Of the purchase that brought the product.</summary>
    public string? TransactionId { get; init; }

    /// <summary>What the game gave to that purchase.</summary>
    public string? DeveloperPayload { get; init; }

    public string Title { get; init; } = "";

    public string Description { get; init; } = "";
}
