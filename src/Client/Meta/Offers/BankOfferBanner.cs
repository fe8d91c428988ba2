using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Offers;

/// <summary>
/// Fills the banners in the bank, for offers and for the premium pass of the season. Offers for videos have no banner.
/// </summary>
public sealed class BankOfferBanner(UserInfo userInfo, OfferSeller seller, ServerTime serverTime)
{
    private const int MaxRewards = 4;

    public void Show(ReferenceView view, OfferInfo info)
    {
        if (info.OfferStatic is not { } offer)
        {
            return;
        }

        if (offer.VisualTypeIsVideo)
        {
            Log.Error("BankOfferBanner: offer type not supported: Video");
            return;
        }

        view.SetState(offer.VisualTypeIsCards ? StateRole.Cards
            : offer.VisualTypeIsLootbox ? StateRole.Lootbox
            : offer.VisualTypeIsChain ? StateRole.ChainOffer
            : StateRole.Art);
        view.SetText(TextRole.Title, offer.Title);
        view.SetText(TextRole.Description, offer.Description);
        offer.FillDiscount(view);
        var rewards = offer.GetShownRewards(offer.VisualTypeIsCards ? MaxRewards : int.MaxValue);
        if (rewards.Find(reward => offer.VisualTypeIsLootbox ? reward.DataIsLootbox : reward.DataIsCard) is { } main
            && (offer.VisualTypeIsLootbox || offer.VisualTypeIsCards))
        {
            var picture = view.GetInnerRef(InnerRefRole.Card)!;
            main.InitView(picture, userInfo, isLootboxOpened: false);
            main.DataAsCard?.CardId?.FillView(picture, avatarSq: false);
            rewards.Remove(main);
        }
        else
        {
            view.SetImage(ImageRole.OfferArt, offer.Widget);
        }

        view.GetContainer(ContainerRole.Rewards)!.FillWithItems(rewards.Take(MaxRewards), (item, reward) => reward.FillItem(item, userInfo));
        view.EverySecond(() => view.SetTimeLeft(TextRole.Timer, info.FinishTime - serverTime.UtcNow));
        view.OnClick(ButtonRole.Overlay, info.OpenPopup);
        if (offer.VisualTypeIsChain)
        {
            // Each step of the chain has its own price, so the button only opens the window with the steps.
            var price = view.GetInnerRef(InnerRefRole.Button)!;
            price.SetState(StateRole.PriceReal);
            price.SetText(TextRole.Price, view.GetPhrase("Offer_look"));
            view.OnClick(ButtonRole.Pay, info.OpenPopup);
        }
        else
        {
            offer.ShowPrice(view.GetInnerRef(InnerRefRole.Button)!, userInfo);

            // The store asks for confirmation before it takes real money. Purchases with the game's own currency are
            // made without a question, so open the offer's window first.
            view.OnClick(
                ButtonRole.Pay,
                offer.PriceAsInGame != null
                    ? info.OpenPopup
                    : () => seller.Buy(offer, () => Streams.Raise(SyncEvent.OfferExpired, info.OfferId)));
        }
    }

    /// <param name="pass">The bank item that contains the premium pass.</param>
    public void ShowPass(ReferenceView view, MobileBankItems pass)
    {
        view.SetState(StateRole.BattlePassActive);
        view.SetText(TextRole.Title, pass.Title);
        view.SetText(TextRole.Description, view.GetPhrase("PremiumPassInfoText"));
        view.GetInnerRef(InnerRefRole.Discount)!.Node.ActiveSelf = false;
        view.GetContainer(ContainerRole.Rewards)!.Clear();
        view.EverySecond(() => view.SetTimeLeft(
            TextRole.Timer, userInfo.Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow) - serverTime.UtcNow));
        pass.ShowPrice(view.GetInnerRef(InnerRefRole.Button)!, userInfo);
        view.OnClick(ButtonRole.Pay, static () => ScreenType.PremiumPassOffer.Open());
        view.OnClick(ButtonRole.Overlay, static () => ScreenType.PremiumPassOffer.Open());
    }
}
