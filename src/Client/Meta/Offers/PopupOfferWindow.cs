/*
 * Presents a single offer and sells it through OfferSeller. OnOpen rejects unsuitable contexts,
 * then picks one of three layouts: a main card (ShowCard), a main chest (ShowChest) or a picture
 * with a description; rewards that aren't the main one go into a list. The offer is held only by
 * the callbacks that OnOpen registers, not in a field. The window closes itself after a purchase
 * or when a check that runs every second finds that the time is up.
 */
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Formulas;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Offers;

/// <summary>Sells an offer of a card, a chest or several things.</summary>
[UiScreen(ScreenType.PopupOffer)]
public sealed class PopupOfferWindow(UserInfo userInfo, OfferSeller seller, ServerTime serverTime, FormulaManager formulas) : Window
{
    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        // A missing context, an offer without static data and a chain offer end here too; chains
        // are shown by PopupChainOfferWindow.
        if (context is not OfferInfo { OfferStatic: { VisualTypeIsVideo: false, VisualTypeIsChain: false } offer } info)
        {
            Log.Error("Video Offer does not supported for PopupOfferWindow, use PopupVideoOfferWindow instead");
            CloseSelf();
            return;
        }

        info.UpdateViewedInfo(userInfo);
        SetText(TextRole.Header, offer.Title);
        offer.FillDiscount(Refs);
        var rewards = offer.GetShownRewards();
        // Just one card becomes the main one: an offer of two cards and money leaves one card and
        // the money in the list. GetShownRewards returns a new list, so removing from it doesn't
        // change the offer.
        if (offer.VisualTypeIsCards && rewards.Find(static reward => reward.DataIsCard) is { } card)
        {
            ShowCard(card);
            rewards.Remove(card);
        }
        else if (offer.VisualTypeIsLootbox && info.GetLootbox() is { } chest)
        {
            ShowChest(chest);
            rewards.RemoveAll(static reward => reward.DataIsLootbox);
        }
        else
        {
            SetState(StateRole.Mixed);
            SetImage(ImageRole.Header, offer.Widget);
            SetText(TextRole.Description, offer.Description);
        }

        // Counted after the main reward was taken out, so an offer of one card alone gets the
        // layout without a list.
        SetState(rewards.Count > 0 ? StateRole.ObjectsList : StateRole.SingleObject);
        GetContainer(ContainerRole.Rewards)!.FillWithItems(rewards, (view, reward) => reward.FillItem(view, userInfo));
        // Read now, while this offer is open. Inside the purchase callback, the property could
        // already belong to a later opening of the window.
        var closed = Closed;
        OnClick(ButtonRole.Ok, () => seller.Buy(offer, () =>
        {
            // If the store delivers late, the window may already show another offer.
            if (!closed.IsCancellationRequested)
            {
                CloseSelf();
            }

            // Raised even if the window was closed in the meantime, because the offer has been
            // bought either way.
            Streams.Raise(SyncEvent.OfferExpired, info.OfferId);
        }));
        offer.ShowPrice(GetInnerRef(InnerRefRole.OkButton)!, userInfo);
        EverySecond(() =>
        {
            // An offer can end early, for example with the season.
            var left = (userInfo.Offers.GetValueOrDefault(info.OfferId) ?? info).FinishTime - serverTime.UtcNow;
            // Leaving early keeps a negative time out of the timer text. With exactly zero left,
            // the window stays open until the next check.
            if (left < TimeSpan.Zero)
            {
                CloseSelf();
                return;
            }

            SetTextValues(TextRole.TimerPrepare, Storage.GetFormattedTime(left));
        });
    }

    /// <summary>
    /// The reward must be a card reward, which OnOpen checks. A null CardId means random cards: the
    /// name then comes from the rarity, which is looked up for this player and may be missing, so
    /// the texts allow for null.
    /// </summary>
    private void ShowCard(Bonus reward)
    {
        SetState(StateRole.Cards);
        reward.InitView(GetInnerRef(InnerRefRole.Card)!, userInfo, isLootboxOpened: false);
        var cards = reward.DataAsCard!;
        cards.CardId?.FillView(GetInnerRef(InnerRefRole.Card)!, avatarSq: false);
        var rarity = cards.CardId?.Rarity ?? Storage.FindRandomRarity(cards.Rarity, userInfo);
        SetText(TextRole.Name, cards.CardId?.Title ?? rarity?.InfoWindowTitle);
        SetText(TextRole.CardRarity, rarity == null ? "" : $"<color={rarity.GetColor()}>{rarity.Title}</color>");
        SetText(TextRole.Description, cards.CardId?.DescribeUse(userInfo.GetLevelIndex(cards.CardId), formulas));

        // Random cards are always explained, but a specific card only if it is a legend.
        GetButton(ButtonRole.Info)!.Button.Node.ActiveSelf = cards.CardId == null || rarity?.RarityValue == CardRarity.RarityId.Legend;
        OnClick(ButtonRole.Info, () =>
        {
            if (cards.CardId is { } card)
            {
                OnCardClicked(card);
            }
            else
            {
                ScreenType.RandomCardsPopup.Open(rarity);
            }
        });
    }

    /// <summary>Shows what the chest contains in the player's league.</summary>
    private void ShowChest(Lootboxes chest)
    {
        SetState(StateRole.Lootbox);
        chest.FillView(GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
        SetText(TextRole.LootboxTitle, chest.Title);
        // The league follows from RatingMax. If the chest has no drops for exactly that league,
        // the list stays empty.
        var league = Storage.FindLeagueByRating(userInfo.RatingMax.Value);
        var contents = chest.DropCards.FindAll(drop => drop.LeagueId == league);
        var list = GetContainer(ContainerRole.LootboxRewards)!;
        list.FillWithItems(contents.SelectMany(static drop => drop.SortedCards), (view, cards) =>
        {
            view.SetState(Storage.FindRandomRarity(cards.Rarity, userInfo)?.GetStateRole() ?? StateRole.Common);
            view.SetText(TextRole.Count, cards.CountText);
            view.OnClick(ButtonRole.MoneyInfo, () => ScreenType.RandomCardsPopup.Open(cards.Rarity));
        });
        // Must run after the cards are filled in: keepItems adds the money behind them instead of
        // replacing them. Entries without a money type are filtered out because the callback
        // relies on it.
        list.FillWithItems(
            contents.SelectMany(static drop => drop.Money).Where(static money => money.Data.MoneyType != null),
            static (view, money) => money.Data.MoneyType!.FillView(view, money.Data.Money), keepItems: true);
    }

    /// <summary>
    /// If the player's cards have no entry with this id, a new CardInfo at the rarity's start
    /// level, or 0 without a rarity, lets the popup open anyway.
    /// </summary>
    private void OnCardClicked(Cards card) => ScreenType.CardPopup.Open(new CardWindowContext
    {
        CardInfo = userInfo.GetAllCards().Find(owned => owned.CardId == card.Id) ?? new CardInfo(card, card.Id, card.Rarity?.StartLevel ?? 0),
    });
}
