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
using Kesh.Runtime;

namespace Kesh.Client.Meta.Offers;

/// <summary>How offers show in views.</summary>
internal static class OfferRecords
{
    /// <summary>The player touched it: the server counts that, and its popup opens.</summary>
    public static void OpenPopup(this OfferInfo offer)
    {
        new ClientUserEventCommand("offer", offer.OfferId.ToString(CultureInfo.InvariantCulture), "click").Send();
        offer.GetOfferScreenType().Open(offer);
    }

    /// <summary>What popups and banners have room for. Other kinds of rewards are given all the same.</summary>
    /// <param name="offer">The offer.</param>
    /// <param name="places">Only so many of its first rewards are looked at.</param>
    public static List<Bonus> GetShownRewards(this Content.Economy.Offers offer, int places = int.MaxValue)
    {
        List<Bonus> elements = [.. (offer.BonusId?.Elements ?? []).Select(static element => element.Data)];
        return elements.GetRange(0, Math.Min(places, elements.Count(IsShown))).FindAll(IsShown);

        static bool IsShown(Bonus reward) => reward.Data is Bonus.BonusMoney or Bonus.BonusCard or Bonus.BonusLootbox;
    }

    /// <summary>One reward in an "offers/item": a touch explains it.</summary>
    public static void FillItem(this Bonus reward, ReferenceView view, UserInfo userInfo)
    {
        reward.InitView(view, userInfo, isLootboxOpened: false);
        view.OnClick(ButtonRole.Overlay, () => reward.ShowInfoPopup(view, userInfo));
    }

    /// <summary>The price on a "kit/price"; red where the player has too little.</summary>
    public static void FillPrice(this IBankItem item, ReferenceView view, UserInfo userInfo)
    {
        switch (item)
        {
            case { InternalPrice.Data: { MoneyType: { } type } price }:
                if (price.Money <= 0)
                {
                    view.SetState(StateRole.PriceFree);
                    break;
                }

                view.SetState(type.GetPriceStateRole());
                view.SetState(userInfo.IsMoneyEnough(item.InternalPrice) ? StateRole.Enough : StateRole.NotEnough);
                view.SetAmount(TextRole.Price, price.Money);
                break;
            case { ExternalPrice: { } store }:
                view.SetState(StateRole.PriceReal);
                view.SetText(TextRole.Price, store.IsActual ? store.LocalizedPrice : "…");
                break;
            default:
                Log.Error($"Unsupported price type: {(item.AdPrice != null ? "Ad" : "none")}");
                break;
        }
    }

    /// <summary>The burst that says how much cheaper it is; none without a discount.</summary>
    public static void FillDiscount(this Content.Economy.Offers offer, ReferenceView view)
    {
        var burst = view.GetInnerRef(InnerRefRole.Discount)!;
        burst.Node.ActiveSelf = offer.Discount > 0;
        burst.SetText(TextRole.Discount, $"-{offer.Discount}%");
    }
}
