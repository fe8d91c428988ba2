namespace Kesh.Client.Meta.Payments;

/// <param name="Info">What is missing.</param>
/// <param name="OkCallback">Leads to where it is sold.</param>
public readonly record struct NotEnoughResourcesContext(PurchaseInfo Info, Action? OkCallback);
