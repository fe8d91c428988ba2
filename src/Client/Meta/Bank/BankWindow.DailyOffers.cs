/*
 * Fills the daily offers section, counts down to the next offers and handles the video that
 * replaces them. OnOpen sets _dailyOffersSection and then calls OpenDailyOffers, which connects
 * buttons and events. UpdateDailyOffers either requests new offers, if the old ones have run out,
 * or rebuilds the cells if something has changed. LateUpdate drives UpdateDailyOffersTimer every
 * frame. Replies to both commands end in TakeDailyOffers, which only stores the offers in
 * userInfo; the cells follow through UpdateDailyOffers.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using R3;

namespace Kesh.Client.Meta.Bank;

/// <content>
/// The daily offers. They change every day, and the player can watch a video to change all except the free ones.
/// </content>
public sealed partial class BankWindow
{
    private const string DailyOffersPlacement = "dailyOffers";

    /// <summary>
    /// Click handlers of the cells now shown. They are cleared whenever the cells are rebuilt, and
    /// disposed only when the window is destroyed.
    /// </summary>
    private readonly CompositeDisposable _dailyOfferSubscriptions = [];

    /// <summary>The offers that the cells show.</summary>
    private List<DailyOffersState>? _dailyOffers;
    /// <summary>
    /// Sum of the player's card counts when the cells were last filled. A different sum forces a
    /// refill, because card cells are filled from userInfo too.
    /// </summary>
    private int _userCardsCount;

    /// <summary>Whether the countdown to the next offers is running.</summary>
    private bool _isDailyTimerRunning;
    /// <summary>
    /// Whole seconds last written to the timer. -1 matches no remaining time, so the next update
    /// writes the text.
    /// </summary>
    private long _shownSeconds;

    /// <summary>The time from which the player can watch a video to get new offers.</summary>
    private DateTime _dailyOffersAdEnableTime;
    private StateRole _dailyOffersAdState;

    /// <summary>
    /// Subscribing to DailyOffersAdResetTime delivers its current value at once, which replaces the
    /// DateTime.MinValue that OnOpen has just set.
    /// </summary>
    private void OpenDailyOffers()
    {
        var view = _dailyOffersSection;
        view.OnClick(ButtonRole.Info, () => ShowHint("PopupCommon_tmp_01", ObjectRole.BubbleAnchor));
        view.OnClick(ButtonRole.Refresh, () => AdUtils.PlayVideo(DailyOffersPlacement, OnVideoWatched));
        view.OnClick(ButtonRole.WatchAd, OpenAdInfoWindow);
        Streams.AddRange(
            WhileOpened,
            Streams.Subscribe(SyncEvent.DailyOffersUpdated, () => UpdateDailyOffers(needUpdate: false)),
            Streams.Subscribe(SyncEvent.CardsUpdated, () => UpdateDailyOffers(needUpdate: true)),
            Streams.Subscribe<CardUpgradeData>(UiEvent.UpgradeCard, _ => UpdateDailyOffers(needUpdate: true)),
            userInfo.DailyOffersAdResetTime.Subscribe(OnDailyOffersAdResetTimeChanged),
            AdUtils.BindVideoButtonState(appContext, view.GetButton(ButtonRole.Refresh)!),
            AdUtils.BindVideoButtonState(appContext, view.GetButton(ButtonRole.WatchAd)!));
    }

    /// <summary>
    /// With needUpdate, the cells are rebuilt even if offers and card counts are the same, as after
    /// a card upgrade.
    /// </summary>
    private void UpdateDailyOffers(bool needUpdate)
    {
        // Stop the countdown first. While a request is under way, LateUpdate would otherwise send
        // another one every frame.
        _isDailyTimerRunning = false;
        if (userInfo.DailyOffersResetTime.Value <= serverTime.UtcNow)
        {
            RequestDailyBonusList();
            return;
        }

        (_isDailyTimerRunning, _shownSeconds) = (true, -1);
        UpdateDailyOffersTimer();
        var cards = userInfo.AvailCards.Sum(static card => card.Count);
        // On the first call _dailyOffers is null, so the comparison isn't true and the cells are
        // filled.
        if (!needUpdate && cards == _userCardsCount && _dailyOffers?.SequenceEqual(userInfo.DailyOffers, DailyOffersStateComparer.Comparer) == true)
        {
            return;
        }

        (_userCardsCount, _dailyOffers) = (cards, [.. userInfo.DailyOffers]);
        // From here on _dailyOffers is a copy, so later changes to the list in userInfo can be
        // noticed by comparing the two.
        _dailyOfferSubscriptions.Clear();
        _dailyOffersSection.GetContainer(ContainerRole.DailyOffers)!.Clear();
        var slot = 0;
        foreach (var state in _dailyOffers)
        {
            // An offer that is missing from Storage takes no slot number: if the second of three
            // is missing, the others get 1 and 2.
            if (Storage.Offers.TryGetValue(state.OfferId, out var offer))
            {
                ShowDailyOffer(state, offer, ++slot);
            }
        }

        _isRelayoutNeeded = true;
    }

    private void ShowDailyOffer(DailyOffersState state, Content.Economy.Offers offer, int slot)
    {
        // Choose the cell's state by the reward that this player gets. The offer itself may only say that the reward is
        // random.
        var kind = state.Bonus.Data switch
        {
            Bonus.BonusCard => StateRole.Cards,
            Bonus.BonusLootbox => StateRole.Lootbox,
            Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gems } => StateRole.Gems,
            Bonus.BonusMoney { MoneyType.Code: (int)MoneyId.Gold } => StateRole.Gold,
            _ => StateRole.Unknown,
        };
        if (kind == StateRole.Unknown)
        {
            return;
        }

        var view = _dailyOffersSection.GetContainer(ContainerRole.DailyOffers)!.AddReferenceView();
        // Without subscriptions, a bought offer stays visible but can't be clicked.
        UpdateView(view, kind, offer, state.Bonus, state.IsBought ? null : _dailyOfferSubscriptions, slot);
        if (state.IsBought)
        {
            // Must follow UpdateView, which resets the cell's state. A price of 0 gives Collected;
            // a positive price, or none in game money, gives Purchased.
            view.SetState(offer.PriceAsInGame is { Data.Money: <= 0 } ? StateRole.Collected : StateRole.Purchased);
        }
    }

    /// <summary>Called every frame, but changes the text only once a second.</summary>
    private void UpdateDailyOffersTimer()
    {
        if (!_isDailyTimerRunning)
        {
            return;
        }

        var now = serverTime.UtcNow;
        var left = userInfo.DailyOffersResetTime.Value - now;
        if (left <= TimeSpan.Zero)
        {
            // Clear the flag before the request, so that it is sent once and not again in the next
            // frame.
            _isDailyTimerRunning = false;
            RequestDailyBonusList();
            return;
        }

        // With 90.4 seconds left this is 90, and stays 90 until less than 90 seconds are left;
        // only then is the text set again.
        if (_shownSeconds != (long)left.TotalSeconds)
        {
            _shownSeconds = (long)left.TotalSeconds;
            _dailyOffersSection.SetTimeLeft(TextRole.Timer, left);
        }

        // The end of the video cooldown raises no event, so it is checked here in each frame while
        // the countdown runs.
        UpdateDailyOffersAdState(now);
    }

    private void RequestDailyBonusList() => new GetDailyOffersCommand { OnSuccess = TakeDailyOffers }.Send();

    private void TakeDailyOffers(Amf reply)
    {
        // A reply without offers leaves the stored ones as they are.
        if (reply.ContainsKey("data") && reply["data"].ContainsKey("dailyOffers"))
        {
            userInfo.UpdateDailyOffers(reply["data"]["dailyOffers"]);
        }
    }

    private void OnDailyOffersAdResetTimeChanged(DateTime time)
    {
        _dailyOffersAdEnableTime = time + Storage.OffersSettings.ResetAdCooldown;
        // Unknown differs from both states that can follow, so the next call sets the section's
        // state in any case.
        _dailyOffersAdState = StateRole.Unknown;
        UpdateDailyOffersAdState(serverTime.UtcNow);
    }

    private void UpdateDailyOffersAdState(DateTime now)
    {
        // At exactly the enable time the state is still Watched; it changes just after.
        var state = _dailyOffersAdEnableTime < now ? StateRole.Watchable : StateRole.Watched;
        if (state != _dailyOffersAdState)
        {
            _dailyOffersAdState = state;
            _dailyOffersSection.SetState(state);
        }
    }

    /// <summary>
    /// Reports every result to the server, but only a rewarded video starts the cooldown and brings
    /// new offers.
    /// </summary>
    private void OnVideoWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, Storage);
        var command = new VideoViewedCommand(DailyOffersPlacement, (int)result);
        if (result == VideoAdResult.Rewarded)
        {
            command.OnSuccess = reply =>
            {
                // While the bank is open, this runs OnDailyOffersAdResetTimeChanged, which starts
                // the cooldown from the time of the reply.
                userInfo.DailyOffersAdResetTime.Value = serverTime.UtcNow;
                TakeDailyOffers(reply);
            };
        }

        command.Send();
    }

    /// <summary>Tells the player when they can watch the next video.</summary>
    private void OpenAdInfoWindow() => ScreenType.PopupCommon.Open(new PopupCommonWindow.Context
    {
        Title = Storage.GetPhrase("PopupCommon_tmp_00"),
        Text = Storage.GetPhrase("bank_daily_info_ad_timer").F(Storage.GetFormattedTime(_dailyOffersAdEnableTime - serverTime.UtcNow).Trim()),
        HideIcon = true,
    });

    /// <summary>
    /// Also used by the adventure section. The window must have an object with the anchor's role.
    /// </summary>
    private void ShowHint(string phrase, ObjectRole anchor) => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase(phrase), States = [StateRole.ArrowTop, StateRole.ArrowRight], Anchor = GetObject(anchor)!.Rect,
    }.Open();

    /// <summary>Compares not only the offers' ids but also their rewards.</summary>
    private sealed class DailyOffersStateComparer : IEqualityComparer<DailyOffersState>
    {
        public static readonly DailyOffersStateComparer Comparer = new();

        /// <summary>
        /// The bought flag counts too: when it turns from false to true, the lists differ and the
        /// cell is rebuilt as bought.
        /// </summary>
        public bool Equals(DailyOffersState one, DailyOffersState other) =>
            (one.OfferId, one.IsBought) == (other.OfferId, other.IsBought) && one.Contains(other.Bonus);

        /// <summary>
        /// Equal states have equal offer ids, so hashing the id alone agrees with Equals.
        /// </summary>
        public int GetHashCode(DailyOffersState state) => state.OfferId.GetHashCode();
    }
}
