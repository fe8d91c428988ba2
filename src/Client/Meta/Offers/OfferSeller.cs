using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Offers;

/// <summary>Sells offers from their popups and banners, and shows what they bring.</summary>
public sealed class OfferSeller(UserInfo userInfo, PurchaseOutcome outcome)
{
    /// <param name="offer">What is bought. Who has too little for it is shown the way to more instead.</param>
    /// <param name="onBought">Runs before the rewards show. It may be long after the screen has closed.</param>
    public void Buy(Content.Economy.Offers offer, Action onBought)
    {
        if (!CanBuy(offer))
        {
            return;
        }

        // Some purchases end at once, and what ends them closes the waiting screen.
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

    /// <summary>The server has the last word on keys: it knows how many the day still brings.</summary>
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
