using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Payments;

/// <summary>
/// A purchase to make, whether with the game's currency or with real money. Raised with <c>UiEvent.BuyConsumable</c>.
/// </summary>
/// <param name="SlotId">Position among the daily offers, starting with 1; 0 or less for other items.</param>
/// <param name="Callback">
/// Called at most once, when the purchase has ended. Receives whether it succeeded, the item, and the rewards to show.
/// The callback doesn't need to tell the player about a failure.
/// </param>
public sealed record PaymentData(IBankItem Item, int SlotId, Action<bool, IBankItem?, List<BonusInfo>>? Callback)
{
    /// <summary>
    /// The reward that the player saw before the purchase. Needed for offers that change from day to day.
    /// </summary>
    public Bonus? Shown { get; init; }
}
