namespace Kesh.Client.Platform.Tolv.Bank;

/// <param name="ProductIdentifier">The product's sku.</param>
/// <param name="DeveloperPayload">Comes back with the result.</param>
public sealed record TOLVBankPurchaseRequest(string ProductIdentifier, string? DeveloperPayload = null)
{
    public string? OldSubscriptionIdentifierToMoveFrom { get; init; }

    public string? ObfuscatedAccountId { get; init; }

    public string? ObfuscatedProfileId { get; init; }
}

/// <summary>How a purchase ended, or where it stands.</summary>
public sealed record TOLVBankPurchaseResult
{
    public string ProductIdentifier { get; init; } = "";

    public string? DeveloperPayload { get; init; }

    public TOLVBankProduct? Product { get; init; }

    public TOLVBankTransaction? Transaction { get; init; }

    public TOLVError? Error { get; init; }
}

public sealed record TOLVBankTransaction(string TransactionIdentifier)
{
    public bool IsFirstForApplication { get; init; }

    public bool IsFirstForUser { get; init; }

    public bool IsFirstForDevice { get; init; }

    /// <summary>The store's own words, which servers check by the signature.</summary>
    public string RawPurchaseInfo { get; init; } = "";

    public string Signature { get; init; } = "";
}
