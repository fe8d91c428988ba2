namespace Kesh.Client.Platform.Phone;

/// <param name="Id">Id of the transaction.</param>
/// <param name="Sku">The store's id of the product.</param>
/// <param name="Payload">Text that the game has attached to the purchase; may be null.</param>
internal sealed record PhonePurchase(string Id, string Sku, int Price, string? Payload);
