using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>
/// The wish to buy something from the bank. Raised with <c>UiEvent.BuyConsumableBankItem</c> it is bought; as the context of
/// <see cref="ScreenType.PopupConfirmPurchase"/> the player is asked first.
/// </summary>
public sealed class PurchaseConfirmContext
{
    public required IBankItem ItemToPurchase { get; init; }

    /// <summary>The place among the deals of the day, from 1; 0 or less for anything else.</summary>
    public int Slot { get; init; }

    /// <summary>The reward that the player sees when he is asked.</summary>
    public Bonus? Bonus { get; init; }

    /// <summary>What a yes does.</summary>
    public Action<PurchaseConfirmContext>? ConfirmCallback { get; init; }

    /// <summary>Called after a purchase, when what was bought is the player's.</summary>
    public Action? OnSuccess { get; init; }
}
