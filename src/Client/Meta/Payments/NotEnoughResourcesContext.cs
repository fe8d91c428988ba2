namespace Kesh.Client.Meta.Payments;

/// <param name="Info">The missing money.</param>
/// <param name="OkCallback">Called when the player wants to get more of it.</param>
public readonly record struct NotEnoughResourcesContext(PurchaseInfo Info, Action? OkCallback);
