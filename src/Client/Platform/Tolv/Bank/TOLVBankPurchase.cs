namespace Kesh.Client.Platform.Tolv.Bank;

/// <param name="ProductIdentifier">The store's id of the product.</param>
/// <param name="DeveloperPayload">Text that comes back with the result.</param>
public sealed record TOLVBankPurchaseRequest(string ProductIdentifier, string? DeveloperPayload = null)
{
    public string? OldSubscriptionIdentifierToMoveFrom { get; init; }

    public string? ObfuscatedAccountId { get; init; }

    public string? ObfuscatedProfileId { get; init; }
}

/// <summary>The result of a purchase, or its current state.</summary>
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

    /// <summary>Original data from the store, to which the signature belongs.</summary>
    public string RawPurchaseInfo { get; init; } = "";

    public string Signature { get; init; } = "";
}
