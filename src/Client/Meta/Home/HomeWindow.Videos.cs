/*
 * Offers a video for each of the duel and adventure bonuses and activates the bonus once it has
 * been watched. A click leads through OnVideoAdShow and OnVideoWatched to a command, and only its
 * success marks the bonus as active and refreshes the widgets. The source string travels along
 * this path and decides at the end which bonus is meant.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Home;

/// <content>Videos that give an additional reward in the next duel or adventure battle.</content>
public sealed partial class HomeWindow
{
    /// <summary>
    /// Holds the click subscriptions of the widgets. It is emptied with Clear, because a disposed
    /// CompositeDisposable would dispose everything added to it later.
    /// </summary>
    private readonly CompositeDisposable _videoAdWidgetsSubscription = [];
    private bool _isUpdatingVideos;

    private void UpdateVideoAdWidgets()
    {
        // The event below may start a new day, which changes the counters and calls this method again.
        if (_isUpdatingVideos)
        {
            return;
        }

        _isUpdatingVideos = true;
        Streams.Raise(UiEvent.ClientHandlerCheckFightDailyVideo);
        _isUpdatingVideos = false;
        SetState(StateRole.AdAvailable);
        // Each update subscribes to the buttons again. Without this, one click would start several
        // videos.
        _videoAdWidgetsSubscription.Clear();
        UpdateVideoAdWidget(userInfo.DuelVideoBonus, InnerRefRole.WidgetDuel, "PVP");
        if (IsPveAvailable)
        {
            UpdateVideoAdWidget(userInfo.AdventureVideoBonus, InnerRefRole.WidgetCoop, "adventure");
        }
        else
        {
            GetInnerRef(InnerRefRole.WidgetCoop)!.Node.ActiveSelf = false;
        }
    }

    private void UpdateVideoAdWidget(FightVideoBonus bonus, InnerRefRole role, string source)
    {
        var view = GetInnerRef(role)!;
        // A new video needs attempts left, an available ad and enough fights. A bonus that is
        // already active keeps its widget visible without these, but in the inactive state.
        var isOfferable = bonus.HasAttempts() && appContext.IsAdAvail.Value
            && userInfo.FightsCount.Value >= Storage.VideoSettings.FightsCountForAdv;
        var isArmed = bonus.BonusIsActive.CurrentValue;
        view.Node.ActiveSelf = isOfferable || isArmed;
        if (view.Node.ActiveSelf)
        {
            view.SetState(isOfferable && !isArmed ? StateRole.Active : StateRole.Inactive);
            // Rewards other than money add 0, so money rewards of 50 and 20 next to a card give
            // +70.
            view.SetText(TextRole.MoneyCount, $"+{Storage.VideoSettings.PvpVideoRewards.Sum(static reward => reward.DataAsMoney?.Money ?? 0)}");
            _videoAdWidgetsSubscription.Add(view.GetButton(ButtonRole.Select)!.Subscribe(() => OnVideoAdShow(source)));
        }
    }

    private void OnVideoAdShow(string source) => AdUtils.PlayVideo("duel_double_reward", result => OnVideoWatched(result, source));

    private void OnVideoWatched(VideoAdResult result, string source)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, Storage);
        // The command is sent for every result, but only a rewarded one gets a success handler,
        // which must be set before Send.
        var command = new VideoViewedCommand(source, (int)result);
        if (result == VideoAdResult.Rewarded)
        {
            command.OnSuccess = _ => OnSendVideoWatchedSuccess(source);
        }

        command.Send();
    }

    private void OnSendVideoWatchedSuccess(string source)
    {
        // Any source other than "PVP" means the adventure bonus, so this text must match the one
        // in UpdateVideoAdWidgets.
        FightVideoBonus bonus = source == "PVP" ? userInfo.DuelVideoBonus : userInfo.AdventureVideoBonus;
        bonus.MarkAsActive();
        // The window may be gone when the command succeeds. The bonus belongs to the user data and
        // is marked anyway; only the widgets need a living window.
        if (!IsDestroyed)
        {
            UpdateVideoAdWidgets();
        }
    }
}
