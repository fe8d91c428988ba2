/*
 * Runs the window of an offer whose price is a number of videos. OnOpen accepts only an
 * AdOfferInfo with an ad price, fills in the static parts and starts OnTimer, which redraws
 * progress and waiting times each second. A click on Play leads through OnPlay to OnVideoWatched,
 * which reports the result to the server, and a rewarded video ends in
 * OnVideoViewedCommandSuccess, which counts it and shows the reward. These steps share _offer,
 * which OnTimer replaces when the player's data holds a newer object for the same id.
 */
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Client.User.Shop;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Offers;

/// <summary>
/// An offer that the player pays for by watching videos. Each video gives a small reward at once, and the last one
/// gives the offer's contents.
/// </summary>
[UiScreen(ScreenType.PopupVideoOffer)]
public sealed class PopupVideoOfferWindow(UserInfo userInfo, AppContext appContext, ServerTime serverTime, RewardShower shower) : Window
{
    /// <summary>
    /// Unset until OnOpen has accepted its context, so Tell and OnTimer must not run earlier.
    /// Closing doesn't clear it, because the reply to a video can arrive afterwards and still needs
    /// the offer.
    /// </summary>
    private AdOfferInfo _offer = null!;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        if (context is not AdOfferInfo { OfferStatic: { TypeIsAd: true, PriceAsAd: not null } offer } info)
        {
            CloseSelf();
            return;
        }

        _offer = info;
        info.UpdateViewedInfo(userInfo);
        SetText(TextRole.Ad2, offer.Title);
        SetImage(ImageRole.Header, offer.Widget);
        GetContainer(ContainerRole.Rewards)!.FillWithItems(offer.GetShownRewards(), (view, reward) => reward.FillItem(view, userInfo));
        // Count and icon have one place each, so if the bonus holds several amounts of money, the
        // last one stays visible.
        foreach (var pay in (offer.TypeAsAd!.BonusId?.Elements ?? []).Select(static reward => reward.Data.Data).OfType<Bonus.BonusMoney>())
        {
            SetText(TextRole.Count, $"+{pay.Money}");
            SetImage(ImageRole.Gold, pay.MoneyType!.Image);
        }

        Tell("configure");
        OnClick(ButtonRole.Play, OnPlay);

        // The large picture is a button, too.
        foreach (var button in Refs.Buttons.Where(static button => button.Role == ButtonRole.Play))
        {
            WhileOpened.Add(AdUtils.BindVideoButtonState(appContext, button));
        }

        EverySecond(OnTimer);
    }

    private void Tell(string what) =>
        Log.Info($"PopupVideoOfferWindow {what}: {_offer.OfferId}, ad count: {_offer.AdCount} / {_offer.OfferStatic!.PriceAsAd!.Value}");

    private void OnPlay()
    {
        Tell("OnPlay");
        Log.Info("PopupVideoOfferWindow OnPlay: Playing");
        AdUtils.PlayVideo("offer", OnVideoWatched);
    }

    private void OnTimer()
    {
        // An offer can end early, for example with the season.
        _offer = userInfo.Offers.GetValueOrDefault(_offer.OfferId) as AdOfferInfo ?? _offer;
        // Uses the server's time, so that a wrong clock on the device doesn't shift the end of the
        // offer or the wait for the next video.
        var now = serverTime.UtcNow;
        if (now > _offer.FinishTime)
        {
            CloseSelf();
            return;
        }

        var (watched, needed) = (_offer.AdCount, _offer.OfferStatic!.PriceAsAd!.Value);
        var rest = _offer.NextAdAvailableTime() - now;
        // Enough videos take precedence over the waiting time. With 3 needed, 3 watched gives
        // Reward; 2 watched gives Watchable once the wait has run down to zero, and Watched while,
        // say, 40 seconds remain.
        SetState(watched >= needed ? StateRole.Reward : rest <= TimeSpan.Zero ? StateRole.Watchable : StateRole.Watched);
        SetText(TextRole.Counter, $"{watched}/{needed}");
        SetProgress(SliderRole.Progress, watched, needed);
        SetTimeLeft(TextRole.Timer, rest);
        SetTextValues(TextRole.TimerPrepare, Storage.GetFormattedTime(_offer.FinishTime - now));
    }

    private void OnVideoWatched(VideoAdResult result)
    {
        Tell("OnVideoWatched");
        AdUtils.HandleVideoErrors(result, "offer", userInfo.Storage, userInfo);
        // The server is told of each result, but only a rewarded video gets handlers, since no
        // other result changes the count or brings a reward here.
        var command = new VideoViewedCommand(
            "offer", (int)result, new Dictionary<string, object> { ["offerId"] = _offer.OfferId });
        if (result == VideoAdResult.Rewarded)
        {
            command.OnSuccess = OnVideoViewedCommandSuccess;
            command.OnError = static error => Log.Error($"PopupVideoOfferWindow OnVideoError {error}");
        }

        command.Send();
    }

    /// <summary>
    /// Called when the server has counted the video. Even if the offer has ended and this window was closed in the
    /// meantime, the player gets the reward.
    /// </summary>
    private void OnVideoViewedCommandSuccess(Amf reply)
    {
        // Counts locally first, because the reply needn't contain the offers. If 3 videos are
        // needed and 2 were counted, this makes it 3 and isOver becomes true.
        _offer.AdCount++;
        _offer.AdUpdateTime = serverTime.UtcNow;
        var isOver = _offer.AdCount >= _offer.OfferStatic!.PriceAsAd!.Value;
        var rewards = userInfo.TakeRewards(reply);
        // The short animation needs an open window and fits just a single amount of money. The
        // last video's reward, several rewards or a closed window go to the shower instead, which
        // doesn't depend on this window.
        if (IsOpened && !isOver && rewards is [{ BonusProto.Data: Bonus.BonusMoney money }])
        {
            Refs.RunEmitter(money, CurrencyType.DoubleToken);
        }
        else
        {
            shower.Show(new RewardContext(rewards, userInfo.Storage));
        }

        if (reply["data"].ContainsKey("offers"))
        {
            userInfo.UpdateOffers(reply["data"]["offers"]);
        }
        else
        {
            // Without new offers in the reply, only the local count has changed, so listeners have
            // to be told here.
            Streams.Raise(UiEvent.OffersUpdated);
        }

        Tell("OnVideoViewedCommandSuccess");
        if (isOver)
        {
            ScreenType.PopupVideoOffer.Close();
        }
        else if (IsOpened)
        {
            // Redraws at once instead of at the next tick, and picks up the offer object that
            // UpdateOffers may have put in place.
            OnTimer();
        }
    }
}
