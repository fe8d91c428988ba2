using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.BattlePass;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using R3;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>
/// The battle pass: a list of stages with a free reward on the left and a premium reward on the right. In wide windows,
/// the rewards are above and below the stages.
/// </summary>
[UiScreen(ScreenType.BattlePass)]
public sealed partial class BattlePassWindow(
    UserInfo userInfo, ServerTime serverTime, MoneyEffect moneyEffect, RewardShower rewards)
    : Window, IUpdated
{
    private const string BATTLE_PASS_PROGRESS_SHOWN = "BattlePassProgressShown";

    private readonly List<BpStageData> _stages = [];

    private ScrollerReference _scroller = null!;
    private BattlePassSeason _currentSeason = null!;
    private int _scrollToIndex;

    /// <summary>
    /// Whether the list still has to scroll to <see cref="_scrollToIndex"/>. It does so in the next update, when it has
    /// its layout.
    /// </summary>
    private bool _needUpdateView;

    private bool _needOpenPopup;
    private bool _isOnboardingDone;

    /// <summary>The animation that shows the whole pass when the player opens it for the first time.</summary>
    private Tween? _tour;

    private BattlePassSeason? Season => Storage.SeasonSettings.GetCurrentSeason(serverTime.UtcNow)?.BattlePassRewards;

    public void Update()
    {
        // The animation has finished, or the player or a new shape of the window has ended it.
        if (_tour is { IsActive: false })
        {
            _tour = null;
            _needUpdateView = true;
        }

        if (_needUpdateView && IsOpened && Stage.Loop.Clock.RealTime >= _coinsLeaveUntil)
        {
            _needUpdateView = false;
            ScrollToStage();
            AnimateOnboardingIfNeed();
        }

        if (_needOpenPopup)
        {
            _needOpenPopup = false;
            ScreenType.BattlePassPremiumPopup.Open();
        }
    }

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit);
        _scroller = GetScroller(ScrollerRole.Items)!;
        if (Season is not { Stages.Count: > 0 } season)
        {
            CloseSelf();
            return;
        }

        (_currentSeason, _scrollToIndex, _isOnboardingDone, _coinsLeaveUntil) = (season, 0, false, 0);
        SetImage(ImageRole.BattlePass, season.HeaderImage);
        _ = SetState(StateRole.Reset);
        OnClick(ButtonRole.Upgrade, OpenPremiumOffer);
        Streams.AddRange(
            WhileOpened,
            Streams.Subscribe<DataClickInfo>(UiEvent.BattlePassCellClick, OnCellClick),
            Streams.Subscribe<bool>(UiEvent.AppPausedChanged, OnPause),
            Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => CloseSelf()),
            userInfo.HasPremium.Subscribe(_ => UpdatePremium()), // This calls the handler at once and fills the list.
            userInfo.BattlePassScores.Subscribe(_ => UpdateProgress()),
            userInfo.CollectedBattlePassRewards.Changes.Subscribe(_ => UpdateScrollPosition(toReward: true)),
            userInfo.CollectedBattlePassPremiumRewards.Changes.Subscribe(_ => UpdateScrollPosition(toReward: true)));
        UpdateScrollPosition(toReward: true);
        EverySecond(UpdateTime);
        _needOpenPopup = userInfo.HasLastBattlePassSeasonReward();
    }

    protected override void OnClose()
    {
        _needOpenPopup = false;
        _stages.ForEach(static stage => stage.Dispose());
        _stages.Clear();
    }

    private static void OpenPremiumOffer() => ScreenType.PremiumPassOffer.Open();

    /// <summary>Fills the list: a heading, the stages, and the bonus for points beyond the last stage.</summary>
    private void FillScroller()
    {
        _stages.ForEach(static stage => stage.Dispose());
        _stages.Clear();
        foreach (var stage in _currentSeason.Stages)
        {
            if (stage.Bonus != null)
            {
                _stages.Add(new BpStageData(stage, userInfo, _stages.LastOrDefault(), Storage.BattlePassSettings.StageCost));
            }
        }

        _scroller.RefreshData(() =>
        {
            var (first, last) = (_stages[0], _stages[^1]);
            _scroller.AddItem(ScrollerItemRole.Ticket, first, OnUpdateHeading);
            _stages.ForEach(stage => _scroller.AddItem(ScrollerItemRole.Base, stage, OnUpdateRow));
            _scroller.AddItem(userInfo.WithPremium ? ScrollerItemRole.Premium : ScrollerItemRole.Bottom, last, OnUpdateRow);
            _scroller.AddItem(ScrollerItemRole.Dummy, last, OnUpdateRow);
        });
    }

    /// <summary>Shows whether the player has the premium pass. If not, its heading offers it.</summary>
    private void OnUpdateHeading(ScrollerRow<BpStageData> row)
    {
        _ = row.View!.SetState(userInfo.WithPremium ? StateRole.BattlePassActive : StateRole.BattlePassInactive);
        if (!userInfo.WithPremium)
        {
            row.View.OnClick(ButtonRole.Upgrade, OpenPremiumOffer);
        }
    }

    private void OnUpdateRow(ScrollerRow<BpStageData> row)
    {
        var view = row.View!;
        switch (row.Role)
        {
            case ScrollerItemRole.Base:
                row.WhileVisible.Add(view.Node.Get<BpRewardCellView>()!.SetData(row.Data, userInfo));
                break;
            case ScrollerItemRole.Bottom or ScrollerItemRole.Premium:
                row.WhileVisible.Add(userInfo.BattlePassScores.Subscribe(_ => ShowBonusLevels(view, row.Data)));
                break;
        }
    }

    private void ShowBonusLevels(ReferenceView view, BpStageData last)
    {
        var (points, money) = (_currentSeason.BonusLevelPoints, _currentSeason.BonusLevelReward.Data.Money);
        _ = view.SetState(last.LockedCellPointsNotEnough.Value ? StateRole.BpNotCompleted : StateRole.BPAllCompleted);
        view.SetTextValues(TextRole.Description, points, money);
        view.SetTextValues(TextRole.DescriptionFull, last.Index, points, money);
        view.SetAmount(TextRole.Amount, Math.Max(0, userInfo.BattlePassScores.Value - last.Stage.Points) / Math.Max(1, points) * money);
    }

    private void UpdatePremium()
    {
        // Fill the list again, because players with the premium pass get a different row after the last stage.
        FillScroller();
        if (Storage.SeasonSettings.GetCurrentSeason(serverTime.UtcNow) is { } entry)
        {
            SetText(TextRole.Title, entry.TitleValue);
            SetText(TextRole.Name, entry.BattlePassRewards?.Title);
        }

        _ = SetState(userInfo.WithPremium ? StateRole.Active : StateRole.Inactive);
        UpdateScrollPosition(toReward: true);
    }

    private void UpdateTime()
    {
        var left = Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow) - serverTime.UtcNow;
        if (left <= TimeSpan.Zero)
        {
            _ = SetState(StateRole.Prepare);
            return;
        }

        _ = SetState(left.Days > 0 ? StateRole.Long : StateRole.Short);
        SetTimeLeft(left.Days > 0 ? TextRole.TimerPrepare : TextRole.Time, left);
    }

    private void UpdateProgress()
    {
        var (points, last, lower) = (userInfo.BattlePassScores.Value, _stages[^1].Stage.Points, 0);
        var (progress, span) = ((points - last) % Math.Max(1, _currentSeason.BonusLevelPoints), _currentSeason.BonusLevelPoints);
        if (points < last)
        {
            foreach (var stage in _stages)
            {
                if (lower <= points && points <= stage.Stage.Points)
                {
                    (progress, span) = (points - lower, stage.Stage.Points - lower);
                    SetText(TextRole.NextLevel, stage.Index);
                }

                lower = stage.Stage.Points;
            }
        }
        else
        {
            _ = SetState(StateRole.ProgressBarGoldCoin);
            SetText(TextRole.NextLevel, Storage.GetPhrase("CardView_tmp_06"));
        }

        SetProgress(SliderRole.Progress, progress, span);
        SetText(TextRole.Progress, $"{progress} / {span}");
        UpdateScrollPosition(toReward: false);
    }

    /// <summary>
    /// Makes the list scroll to the first stage with a reward that the player can take, or to the last stage that they
    /// have reached. The row before this stage stays visible, too.
    /// </summary>
    /// <param name="toReward">
    /// True to look for a reward that the player can take; false for the last stage that they have reached.
    /// </param>
    private void UpdateScrollPosition(bool toReward)
    {
        var index = toReward
            ? _stages.FindIndex(static stage => stage.UnlockedCollectable.Value)
            : _stages.FindLastIndex(static stage => !stage.LockedCellPointsNotEnough.Value);
        _scrollToIndex = index >= 0 ? index : _scrollToIndex;
        _needUpdateView = true;
    }

    /// <summary>
    /// Scrolls through the whole pass, from its end to the player's stage. Each player sees this once.
    /// </summary>
    private void AnimateOnboardingIfNeed()
    {
        if (_isOnboardingDone || (userInfo.KeyValue.TryGetValue(BATTLE_PASS_PROGRESS_SHOWN, out var shown) && shown.Length > 0))
        {
            return;
        }

        _isOnboardingDone = true;
        userInfo.SetValue(BATTLE_PASS_PROGRESS_SHOWN, "1");
        var list = _scroller.Scroller;
        var end = list.ScrollPosition;
        list.JumpToDataIndex(list.CellCount - 1);
        list.Area.Slide = _tour = Tween.To(() => list.ScrollPosition, place => list.ScrollPosition = place, end, 3.5f)
            .SetTarget(list).SetEase(Ease.InOutSine).SetDelay(0.5f);
        WhileOpened.Add(Disposable.Create(this, static window =>
        {
            window._tour?.Kill();
            window._tour = null;
        }));
    }

    private void OnPause(bool isPaused)
    {
        if (!isPaused && Season is { } season && season != _currentSeason)
        {
            ScreenType.BattlePass.Close();
            ScreenType.BattlePass.Open();
        }
    }
}
