namespace Kesh.Client.Platform.Phone;

/// <param name="Id">The transaction's.</param>
/// <param name="Sku">The product.</param>
/// <param name="Price">What was paid.</param>
/// <param name="Payload">The game's own words about it.</param>
internal sealed record PhonePurchase(string Id, string Sku, int Price, string? Payload);
