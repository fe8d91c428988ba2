using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Offers;

/// <summary>Sells offers and shows their rewards.</summary>
public sealed class OfferSeller(UserInfo userInfo, PurchaseOutcome outcome)
{
    /// <param name="offer">The offer. The caller doesn't need to check whether the player has enough money.</param>
    /// <param name="onBought">
    /// Called before the rewards are shown. The window that sold the offer may have been closed long before.
    /// </param>
    public void Buy(Content.Economy.Offers offer, Action onBought)
    {
        if (!CanBuy(offer))
        {
            return;
        }

        // The waiting window must open first, because some purchases end at once and close it.
        ScreenType.Waiting.Open(unique: true);
        Streams.Raise(UiEvent.BuyConsumable, new PaymentData(offer, -1, (isBought, _, rewards) =>
        {
            ScreenType.Waiting.Close();
            if (isBought)
            {
                onBought();
                outcome.Show(offer, rewards);
            }
        }));
    }

    /// <summary>
    /// Returns false and opens a window if the player has too little money. Doesn't check prices in keys.
    /// </summary>
    private bool CanBuy(IBankItem offer)
    {
        if (offer.InternalPrice?.Data is not { MoneyType: { Code: not (int)MoneyId.Keys } type } price
            || userInfo.GetNotEnoughMoney(type.Code, price.Money) is not (> 0 and var missing))
        {
            return true;
        }

        ScreenType.PopupNotEnoughResources.Open(new NotEnoughResourcesContext(
            new PurchaseInfo(type, missing), () => MainMenuTabsEx.GoToBank(userInfo.Storage, type.Code)));
        return false;
    }
}
