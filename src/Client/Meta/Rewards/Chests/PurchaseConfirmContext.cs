using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Rewards.Chests;

/// <summary>The wish to buy something from the bank.</summary>
public sealed class PurchaseConfirmContext
{
    public required IBankItem ItemToPurchase { get; init; }

    /// <summary>The place among the deals of the day, from 1; 0 for anything else.</summary>
    public int Slot { get; init; }
}
