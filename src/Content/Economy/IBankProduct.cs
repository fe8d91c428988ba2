namespace Kesh.Content.Economy;

/// <summary>What a platform's store says about one of its products.</summary>
public interface IBankProduct
{
    /// <summary>As players read it, with its currency.</summary>
    string? Price { get; }

    /// <summary>The currency's code.</summary>
    string? Currency { get; }

    /// <summary>In millionths of the currency.</summary>
    long PriceMicros { get; }
}
