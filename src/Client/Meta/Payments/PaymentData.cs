using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>Raised with <c>UiEvent.BuyConsumable</c>: something is to be bought, whatever its price is paid in.</summary>
/// <param name="Item">What is bought.</param>
/// <param name="SlotId">The place among the deals of the day, from 1; anything else for other items.</param>
/// <param name="Callback">
/// Called once when the purchase has ended: whether it succeeded, the item, and what was won. By then the waiting screen is closed,
/// the price is paid and what was won is the player's: it only has to be shown. Why a purchase failed the player has been told.
/// </param>
public sealed record PaymentData(IBankItem Item, int SlotId, Action<bool, IBankItem?, List<BonusInfo>>? Callback)
{
    /// <summary>What the player was shown, where that changes from day to day.</summary>
    public Bonus? Shown { get; init; }
}
