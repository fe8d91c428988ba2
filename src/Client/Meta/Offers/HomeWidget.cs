/*
 * Collects what the home window can advertise, the player's offers and at most one running event,
 * and draws an entry in a view. GetCandidates wraps them in records and puts them in order; Show
 * fills a view for one record and leaves the offer-specific parts to ShowOffer. Callbacks
 * registered on the view run every second, so the timer and the state of video offers follow the
 * server time without another call to Show.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Shop;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Offers;

/// <summary>
/// An offer or the current event on the home window. Either <see cref="Offer"/> or <see cref="Event"/> is set.
/// </summary>
internal sealed record HomeWidget(OfferInfo? Offer, AdventureData? Event, int Priority, DateTime FinishTime)
{
    /// <summary>Whether the widget pulses from time to time. Only offers do, except those for videos.</summary>
    public bool Pulses => Offer is { OfferStatic.TypeIsAd: false };

    /// <summary>Returns the current offers and the event, starting with the most important one.</summary>
    public static IEnumerable<HomeWidget> GetCandidates(UserInfo userInfo, DateTime now)
    {
        var offers = userInfo.GetOrderedOffers(popupSorting: false)
            .ConvertAll(static offer => new HomeWidget(offer, null, offer.OfferStatic!.Priority, offer.FinishTime));
        // Only the first adventure is considered, and it needs a current stage, an end that hasn't
        // passed and a completed hard tutorial. With it, the whole list is sorted again:
        // priorities 5, 7 (ends at 18:00) and 7 (ends at 12:00) come out as 7 (12:00), 7 (18:00),
        // 5. Without it, the offers keep the order of GetOrderedOffers.
        return userInfo.AdventureCollection is [{ CurrentStage: not null } running, ..] && running.FinishTime >= now && userInfo.IsHardTutorialComplete
            ? offers.Append(new HomeWidget(null, running, running.Proto.Priority, running.FinishTime))
                .OrderByDescending(static widget => widget.Priority).ThenBy(static widget => widget.FinishTime)
            : offers;
    }

    public void Show(ReferenceView view, UserInfo userInfo, ServerTime time)
    {
        view.SetState(StateRole.Reset);
        view.Id.Value = Offer != null ? $"{Offer.OfferId}" : "event";
        if (Event != null)
        {
            view.SetState(StateRole.Adventure);
            view.SetImage(ImageRole.Icon, Event.Proto.Icon);
            view.SetState(userInfo.HasAdventureReward() ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
            view.OnClick(ButtonRole.Bank, static () => ScreenType.EventQuest.Open());
        }
        else
        {
            ShowOffer(view, Offer!, userInfo, time);
            view.OnClick(ButtonRole.Bank, Offer!.OpenPopup);
        }

        // FinishTime is the value copied when the record was made. The comparison is strict, so
        // the view isn't hidden yet at the exact moment of the end.
        view.EverySecond(() =>
        {
            if (FinishTime < time.UtcNow)
            {
                view.SetState(StateRole.Invisible);
            }

            view.SetTimeLeft(TextRole.Timer, FinishTime - time.UtcNow);
        });
    }

    private static void ShowOffer(ReferenceView view, OfferInfo info, UserInfo userInfo, ServerTime time)
    {
        var offer = info.OfferStatic!;
        view.SetImage(ImageRole.Icon, offer.Icon);
        if (offer is { Discount: > 0, VisualTypeIsVideo: false })
        {
            view.SetState(StateRole.Discount);
            offer.FillDiscount(view);
        }

        // Only the first card reward is examined. If it names no specific card, the offer falls
        // through to the branches below and may end up with just its icon and discount.
        if (offer.VisualTypeIsCards && offer.BonusId?.Elements.Find(static reward => reward.Data.DataIsCard)?.Data.DataAsCard?.CardId is { } card)
        {
            view.SetState(StateRole.Cards);
            card.FillView(view.GetInnerRef(InnerRefRole.Card)!, avatarSq: false);
            if (!userInfo.IsMarkedAsViewed(card.Id))
            {
                view.SetState(StateRole.New);
            }
        }
        else if (offer.VisualTypeIsLootbox && info.GetLootbox() is { } chest)
        {
            view.SetState(StateRole.Lootbox);
            chest.FillView(view, isOpened: false);
        }
        else if (info is AdOfferInfo video && offer.PriceAsAd is { } price)
        {
            view.SetState(StateRole.Video);
            view.SetText(TextRole.Counter, $"{video.AdCount}/{price.Value}");
            view.EverySecond(() => view.SetState(video.NextAdAvailableTime() <= time.UtcNow ? StateRole.Watchable : StateRole.Locked));
        }
        else if (offer.TypeAsChain is { } chain)
        {
            // The next step is the first one whose id isn't among the player's offers: with steps
            // 11, 12 and 13 and 11 taken, it is 12. The badge needs an in-game price of zero or
            // less, so a step sold for real money doesn't get one.
            var next = chain.List.Find(step => !userInfo.Offers.ContainsKey(step));
            var isFree = userInfo.Storage.Offers.GetValueOrDefault(next) is { PriceAsInGame.Data.Money: <= 0 };
            view.SetState(isFree ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
        }
    }
}
