/*
 * Shows the first adventure in the player's collection and closes at once if it has no current
 * stage. Opening binds the rewards and subscribes to two sources: a change of the shown points
 * redraws the progress bar and rewards through UpdateView, while an adventure update goes through
 * UpdateState, which also refreshes the tabs or closes the window. A click on a reward either
 * explains it or sends a command through Take, and the reply is applied even if the window has
 * been closed meanwhile.
 */
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>The current event: its stages with their tasks, and the rewards that players get for its points.</summary>
// The states below belong to the info bubble that this window opens, not to the window itself.
[UiScreen(ScreenType.EventQuest), MayLack(StateRole.ArrowTop, StateRole.ArrowLeft)]
public sealed partial class EventQuestsWindow(UserInfo userInfo, WrappersContainer wrappers, ServerTime serverTime, RewardShower rewards) : Window
{
    /// <summary>
    /// The order matters: GetRewards pairs these views with the steps of the adventure by position.
    /// </summary>
    private static readonly InnerRefRole[] RewardViews =
    [
        InnerRefRole.FirstRewardItem, InnerRefRole.SecondRewardItem, InnerRefRole.ThirdRewardItem, InnerRefRole.FourthRewardItem,
        InnerRefRole.FifthRewardItem, InnerRefRole.SixthRewardItem, InnerRefRole.SeventhRewardItem, InnerRefRole.LastRewardItem,
    ];

    private AdventureData _adventure = null!;
    private int _selectedTab;

    /// <summary>Whether the server has been asked for a reward and hasn't replied yet.</summary>
    private bool _isTaking;

    /// <summary>
    /// The event points as the window shows them. While icons of points are flying, this is less than the player has.
    /// </summary>
    private MoneyWrapper EventPoints => field ??= wrappers.Get(CurrencyType.EventPoints)!;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit);
        // The pattern fails on a null or empty collection as well as on a first adventure without
        // a current stage. Later adventures aren't looked at.
        if (userInfo.AdventureCollection is not [{ CurrentStage: not null } adventure, ..])
        {
            CloseSelf();
            return;
        }

        (_adventure, _selectedTab) = (adventure, -1);
        SetText(TextRole.Title, adventure.Proto.Title);
        OnClick(ButtonRole.Info, OpenAdventureInfoWindow);
        BindRewards();
        // UpdateView reads _adventure, so that field has to be set before this subscription
        // exists.
        WhileOpened.Add(EventPoints.Value.Subscribe(_ => UpdateView()));
        WhileOpened.Add(Streams.Subscribe(SyncEvent.AdventureUpdated, UpdateState));
        if (adventure.Proto.MoneyType is { } points)
        {
            MoneyInfoHelper.AttachMoneyInfo(Refs, points);
        }

        UpdateState();
        EverySecond(() => SetTimeLeft(TextRole.Timer, _adventure.FinishTime - serverTime.UtcNow));
        if (!userInfo.PrefsData.AdventureInfoPopupShown)
        {
            ExplainOnce().Forget("#ui# Explaining events");
        }
    }

    protected override void OnClose() => ScreenType.InfoBubble.Close();

    private void UpdateState()
    {
        // The stage can disappear while the window is open, and then there is nothing left to
        // show.
        if (_adventure.CurrentStage == null)
        {
            CloseSelf();
            return;
        }

        UpdateView();
        UpdateTabBar(_selectedTab);
    }

    private async Task ExplainOnce()
    {
        // The flag below is set and saved only after the bubble has been opened. If anything fails
        // before that, the explanation comes again the next time.
        await Waits.WaitOneFrame(Closed);
        OpenAdventureInfoWindow();
        userInfo.PrefsData.AdventureInfoPopupShown = true;
        Streams.Raise(UiEvent.SaveUserPrefs);
    }

    private void OpenAdventureInfoWindow() => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase("PopupCommon_tmp_06"),
        Anchor = GetObject(ObjectRole.BubbleAnchor)!.Rect,
        States = [StateRole.ArrowTop, StateRole.ArrowLeft],
        FollowAnchor = true,
    }.Open();

    /// <summary>
    /// Zip stops at the shorter list, so views without a step are left out, and so are steps beyond
    /// the eighth.
    /// </summary>
    private IEnumerable<(ReferenceView View, Adventures.ProgressStruct Step)> GetRewards() =>
        RewardViews.Select(role => GetInnerRef(role)!).Zip(_adventure.Proto.Progress);

    private void BindRewards()
    {
        // Hides the views that have no step. With five steps, the views at indexes 5 to 7
        // disappear.
        foreach (var (i, role) in RewardViews.Index())
        {
            GetInnerRef(role)!.Node.ActiveSelf = i < _adventure.Proto.Progress.Count;
        }

        foreach (var (view, step) in GetRewards())
        {
            // Bound once for each opening. The handler checks points and claimed rewards at the
            // time of the click, so it needn't be bound again when they change.
            view.OnClick(ButtonRole.Select, () => OnProgressRewardClick(view, step));
        }
    }

    /// <summary>
    /// Fills the progress bar and the rewards on it. The rewards are at equal distances on the bar, however many points
    /// are between them.
    /// </summary>
    private void UpdateView()
    {
        var steps = _adventure.Proto.Progress;
        // Points beyond the last step are cut off, which keeps the bar within its range. This
        // relies on steps in ascending order. Without steps, the result is 0.
        var points = Math.Clamp(EventPoints.Value.CurrentValue, 0, steps.Count > 0 ? steps[^1].Points : 0);
        SetAmount(TextRole.ScoreCount, points);
        var slider = GetSlider(SliderRole.Progress)!;
        (slider.Min, slider.Max) = (0f, 1f);
        var before = 0;
        foreach (var (i, step) in steps.Index())
        {
            // Each step covers an equal part of the bar, and the points fill that part in
            // proportion. With steps at 10, 30, 60 and 100, 45 points match index 2: (2 + 15 / 30)
            // / 4 = 0.625. Exactly 30 points match indexes 1 and 2, but both give 0.5. Math.Max
            // prevents a division by zero if a step needs no more points than the one before.
            if (before <= points && points <= step.Points)
            {
                slider.Value = (i + ((float)(points - before) / Math.Max(1, step.Points - before))) / steps.Count;
            }

            before = step.Points;
        }

        foreach (var (view, step) in GetRewards())
        {
            UpdateProgressReward(view, step);
        }
    }

    private void UpdateProgressReward(ReferenceView view, Adventures.ProgressStruct step)
    {
        view.SetAmount(TextRole.ScoreCount, step.Points);
        // Claimed comes first, because a claimed reward has also been reached. The comparison uses
        // the points as shown, so a reward doesn't light up before the flying icons have arrived.
        _ = view.SetState(_adventure.ClaimedRewards.Contains(step.Points) ? StateRole.Collected
            : EventPoints.Value.CurrentValue < step.Points ? StateRole.Normal
            : StateRole.Collectable);
        switch (step.Reward.Data)
        {
            case Bonus.BonusLootbox { LootboxId: { } chest }:
                _ = view.SetState(StateRole.Money);
                _ = view.SetState(StateRole.Chest);
                chest.FillView(view.GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
                break;
            // This case has to precede the next one, which takes the card rewards that name no
            // particular card.
            case Bonus.BonusCard { CardId: { } card } cards:
                _ = view.SetState(StateRole.Cards);
                card.FillView(view, avatarSq: true);
                view.SetText(TextRole.CardCount, cards.Count);
                break;
            case Bonus.BonusCard cards:
                _ = view.SetState(StateRole.Chest);
                _ = view.SetState(StateRole.RandomCard);
                // Falls back to the common look if no rarity is found or the rarity has no state
                // of its own.
                _ = view.SetState(Storage.FindRandomRarity(cards.Rarity, userInfo)?.GetStateRole() ?? StateRole.Common);
                view.SetText(TextRole.CardCount, cards.CountText);
                break;
            case Bonus.BonusMoney money:
                _ = view.SetState(StateRole.Money);
                _ = view.SetState(MoneyIdExt.GetMoneyId(money.MoneyType?.Code ?? 0).GetStateRole());
                view.SetAmount(TextRole.MoneyCount, money.Money);
                break;
        }
    }

    private void OnProgressRewardClick(ReferenceView view, Adventures.ProgressStruct step)
    {
        // This uses the player's real points, not the shown ones. A reward can therefore be taken
        // while icons are still flying, although its view doesn't look collectable yet.
        if (userInfo.EventPoints.Value < step.Points || _adventure.ClaimedRewards.Contains(step.Points))
        {
            step.Reward.ShowInfoPopup(view, userInfo);
            return;
        }

        Take(new AdventureCollectRewardCommand(_adventure.Id, step.Points), (reply, isOpened) =>
        {
            // Rewards and user data are processed whether or not the window is still open. Only
            // the flying coins need it, because they start from one of its views.
            var bonuses = userInfo.TakeRewards(reply);
            Streams.Raise(SyncEvent.UpdateUserInfo, reply["data"]);
            if (step.Reward.Data is not Bonus.BonusMoney money)
            {
                rewards.Show(new RewardContext(bonuses, Storage));
            }
            else if (isOpened)
            {
                view.RunEmitter(money, CurrencyType.DoubleToken);
            }
        });
    }

    /// <summary>
    /// Asks the server for a reward, but only for one at a time. Otherwise, a second click could ask for the same
    /// reward again.
    /// </summary>
    private void Take(GameCommandBase command, Action<Amf, bool> onSuccess)
    {
        if (_isTaking)
        {
            return;
        }

        _isTaking = true;
        // Taken before sending, so that the reply is checked against the opening in which the
        // player clicked.
        var closed = Closed;
        command.OnSuccess = reply =>
        {
            // Both handlers clear the flag, otherwise no further reward could be requested. It is
            // cleared before onSuccess, so an exception there can't leave it set.
            _isTaking = false;
            onSuccess(reply, !closed.IsCancellationRequested);
        };
        command.OnError = error =>
        {
            _isTaking = false;
            Log.Error(error);
        };
        command.Send();
    }
}
