namespace Kesh.Content.Economy;

/// <summary>What a platform's store reports about one of its products.</summary>
public interface IBankProduct
{
    /// <summary>The price as players see it, with its currency.</summary>
    string? Price { get; }

    /// <summary>Code of the currency.</summary>
    string? Currency { get; }

    /// <summary>Price in millionths of the currency.</summary>
    long PriceMicros { get; }
}
