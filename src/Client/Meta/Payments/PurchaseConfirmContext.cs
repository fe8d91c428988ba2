using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>
/// Something that the player wants to buy in the bank. Raise it with <c>UiEvent.BuyConsumableBankItem</c> to buy it at
/// once, or pass it to <see cref="ScreenType.PopupConfirmPurchase"/> to ask the player first.
/// </summary>
public sealed class PurchaseConfirmContext
{
    public required IBankItem ItemToPurchase { get; init; }

    /// <summary>Position among the daily offers, starting with 1; 0 or less for other items.</summary>
    public int Slot { get; init; }

    /// <summary>
    /// The reward that the player sees. It prevents them from paying for another card if the daily offers have just
    /// changed.
    /// </summary>
    public Bonus? Bonus { get; init; }

    /// <summary>Called when the player confirms, unless they have too little money.</summary>
    public Action<PurchaseConfirmContext>? ConfirmCallback { get; init; }

    /// <summary>Called after a successful purchase, when the player's money is already up to date.</summary>
    public Action? OnSuccess { get; init; }
}
