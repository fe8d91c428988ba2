/*
 * Runs the video chest in the view given to Init. A click on Play leads to OnVideoWatched, which
 * reports the result to the server; for a rewarded video, the reply updates the stored progress
 * and cooldown start, redraws the view and shows the reward. The better chest is claimed by a
 * separate command, whose success sets the progress back to 0. UpdateState redraws from the values
 * in userInfo, so these must be stored before it is called. Init starts with Dispose, so it can be
 * called again with another view.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Bank;

/// <summary>
/// The bank's chest for watching videos. Each video gives a small chest. After several videos, the player can also take
/// a better chest.
/// </summary>
public sealed class VideoChestWidget(Storage storage, UserInfo userInfo, AppContext appContext, ServerTime time, RewardShower rewards) : IDisposable
{
    /// <summary>
    /// Null before Init and after Dispose. A server reply can arrive when the view is gone, so
    /// UpdateState checks for that before drawing.
    /// </summary>
    private ReferenceView? _view;
    private CompositeDisposable _whileOpened = [];
    private IDisposable? _timerDisposable;

    /// <summary>Whether the better chest has been requested and the server hasn't replied yet.</summary>
    private bool _isTaking;

    private VideoSettings Settings => storage.VideoSettings;

    public void Init(ReferenceView view)
    {
        Dispose();
        _view = view;
        // A new collection is needed because a disposed CompositeDisposable immediately disposes
        // of whatever is added to it.
        _whileOpened = [];
        view.OnClick(ButtonRole.Play, () => AdUtils.PlayVideo("ad_chest", OnVideoWatched));
        view.OnClick(ButtonRole.Take, OnGetRewardClicked);
        view.OnClick(ButtonRole.Info, OnShowInfo);
        view.OnClick(ButtonRole.Chest, OnShowChest);
        _whileOpened.Add(AdUtils.BindVideoButtonState(appContext, view.GetButton(ButtonRole.Play)!));
        _whileOpened.Add(appContext.IsAdAvail.Subscribe(_ => UpdateState()));
    }

    public void Dispose()
    {
        _whileOpened.Dispose();
        _timerDisposable?.Dispose();
        _view = null;
    }

    private void UpdateState()
    {
        // Stopping the old timer first keeps repeated updates from running several countdowns at
        // once.
        _timerDisposable?.Dispose();
        if (_view is not { IsDestroyed: false } view)
        {
            return;
        }

        var state = userInfo.GetVideoChestState(time);
        var (progress, limit) = (userInfo.ChestAdProgress.Value, Settings.ChestProgressLimit);
        view.SetState(state);
        Settings.ChestBonusLootbox?.FillView(view, isOpened: false);
        view.SetProgress(SliderRole.Progress, progress, limit);
        // Progress 2 with a limit of 5 fills 0.4 of the image; the cast keeps the fraction. A
        // limit of 0 gives a full image instead of a division by zero.
        view.GetImage(ImageRole.ChestProgress)!.FillAmount = limit > 0 ? (float)progress / limit : 1f;
        view.SetText(TextRole.Counter, $"{progress}/{limit}");
        if (state == StateRole.Watched)
        {
            _timerDisposable = view.EverySecond(OnUpdateTimer);
        }
    }

    private void OnUpdateTimer()
    {
        // The cooldown is in seconds and counts from the stored time. If that is 10:00 and the
        // cooldown is 14400, one hour is left at 13:00. At zero, the timer stops itself and the
        // view becomes watchable without a server call.
        var left = userInfo.ChestAdResetTime.Value.AddSeconds(Settings.ChestCooldown) - time.UtcNow;
        if (left > TimeSpan.Zero)
        {
            _view?.SetTimeLeft(TextRole.Timer, left);
        }
        else
        {
            _timerDisposable?.Dispose();
            _view?.SetState(StateRole.Watchable);
        }
    }

    private void OnVideoWatched(VideoAdResult result)
    {
        PopupAlertWindow.ShowVideoErrorNotificationIfNeeded(result, storage);
        var command = new VideoViewedCommand("chest", (int)result);
        // Other results are sent to the server too, but only a rewarded video gets the handler
        // that updates progress and shows a chest.
        if (result == VideoAdResult.Rewarded)
        {
            command.OnSuccess = OnSendVideoWatchedSuccess;
        }

        command.Send();
    }

    private void OnSendVideoWatchedSuccess(Amf reply)
    {
        var data = reply["data"];
        // The default -1 means that the reply lacks the field, in which case the stored value
        // stays. A 0 is a real value and is stored.
        if (data.GetInt("chestAdProgress", -1) is not -1 and var progress)
        {
            userInfo.ChestAdProgress.Value = progress;
        }

        if (data.GetInt("chestAdResetTime", -1) is not -1 and var watched)
        {
            userInfo.ChestAdResetTime.Value = DateTimeUtils.CreateFromUnixTime(watched);
        }

        Log.Info($"Server confirmed that video watched: {reply}");
        UpdateState();
        ShowReward(reply, Settings.ChestLootbox);
    }

    private void OnGetRewardClicked()
    {
        // Ignores further clicks until the reply, so one claim isn't sent twice. Both handlers
        // below must clear the flag, or the button would stay dead.
        if (_isTaking)
        {
            return;
        }

        _isTaking = true;
        new VideoClaimRewardCommand
        {
            OnSuccess = reply =>
            {
                _isTaking = false;
                userInfo.ChestAdProgress.Value = 0;
                UpdateState();
                ShowReward(reply, Settings.ChestBonusLootbox);
            },
            OnError = error =>
            {
                _isTaking = false;
                Log.Error(error);
            },
        }.Send();
    }

    /// <summary>
    /// The rewards come from the reply; the chest only supplies the id for the display, with 0 if
    /// there is none.
    /// </summary>
    private void ShowReward(Amf reply, Lootboxes? chest) =>
        rewards.Show(new RewardContext(userInfo.TakeRewards(reply), storage) { LootboxId = chest?.Id ?? 0 });

    private void OnShowInfo() => new SimpleInfoBubbleContext
    {
        Text = storage.GetPhrase("PopupCommon_tmp_02").F(Settings.ChestCooldown / 3600),
        States = [StateRole.ArrowBottom, StateRole.ArrowLeft],
        Anchor = _view!.GetObject(ObjectRole.Bubble)!.Rect,
        Lootbox = Settings.ChestLootbox,
    }.Open();

    private void OnShowChest() => ScreenType.Lootbox.Open(new LootboxWindowContext
    {
        Lootbox = Settings.ChestBonusLootbox, ForceOkButton = true, IsShort = true, League = storage.FindMyLeague(userInfo),
    });
}
