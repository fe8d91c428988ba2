using System.Globalization;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Platform.Offers;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Offers;

/// <summary>Shows offers in views.</summary>
internal static class OfferRecords
{
    /// <summary>Opens the offer's window and reports the click to the server.</summary>
    public static void OpenPopup(this OfferInfo offer)
    {
        new ClientUserEventCommand("offer", offer.OfferId.ToString(CultureInfo.InvariantCulture), "click").Send();
        offer.GetOfferScreenType().Open(offer);
    }

    /// <summary>
    /// Returns the offer's money, cards and chests. Rewards of other kinds aren't shown. They must be at the end of the
    /// offer's list; otherwise, some money, cards or chests are left out.
    /// </summary>
    /// <param name="places">Maximum number of rewards.</param>
    public static List<Bonus> GetShownRewards(this Content.Economy.Offers offer, int places = int.MaxValue)
    {
        List<Bonus> elements = [.. (offer.BonusId?.Elements ?? []).Select(static element => element.Data)];
        return elements.GetRange(0, Math.Min(places, elements.Count(IsShown))).FindAll(IsShown);

        static bool IsShown(Bonus reward) => reward.Data is Bonus.BonusMoney or Bonus.BonusCard or Bonus.BonusLootbox;
    }

    /// <summary>Shows a reward in a view such as "offers/item". A click on the view explains the reward.</summary>
    public static void FillItem(this Bonus reward, ReferenceView view, UserInfo userInfo)
    {
        reward.InitView(view, userInfo, isLootboxOpened: false);
        view.OnClick(ButtonRole.Overlay, () => reward.ShowInfoPopup(view, userInfo));
    }

    /// <summary>
    /// Shows the price in a view made from the template "kit/price". It is red while the player doesn't have enough
    /// money.
    /// </summary>
    public static void ShowPrice(this IBankItem item, ReferenceView view, UserInfo userInfo)
    {
        switch (item)
        {
            case { InternalPrice.Data.Money: <= 0 }:
                view.SetState(StateRole.PriceFree);
                break;
            case { InternalPrice.Data: { MoneyType: { } type } price }:
                view.SetState(type.GetPriceStateRole());
                view.SetAmount(TextRole.Price, price.Money);
                view.SetState(StateRole.NotEnough);
                if (userInfo.Money.TryGetValue(type.Code, out var money))
                {
                    view.WhileShown.Add(money.Subscribe(has => view.SetState(has >= price.Money ? StateRole.Enough : StateRole.NotEnough)));
                }

                break;
            case { ExternalPrice: { } store }:
                view.SetState(StateRole.PriceReal);
                ShowStorePrice();
                view.WhileShown.Add(Streams.Subscribe(SyncEvent.TolvBankProductLoaded, ShowStorePrice));
                break;

                void ShowStorePrice() => view.SetText(TextRole.Price, store.IsActual ? store.LocalizedPrice : "…");
            default:
                Log.Error($"Unsupported price type: {(item.AdPrice != null ? "Ad" : "none")}");
                break;
        }
    }

    /// <summary>Shows the discount, if there is one.</summary>
    public static void FillDiscount(this Content.Economy.Offers offer, ReferenceView view)
    {
        var burst = view.GetInnerRef(InnerRefRole.Discount)!;
        burst.Node.ActiveSelf = offer.Discount > 0;
        burst.SetText(TextRole.Discount, $"-{offer.Discount}%");
    }
}
