/*
 * Shows the first challenge of the player as a scrolling row of stages, with the tasks of the
 * selected stage below. OpenChallenge resets the state and fills the stages; after that, changes
 * only set flags, and Refresh calls GoToCurrentChallengeStage when no task row is still
 * disappearing. Both that method and a scroll by the player end in UpdateChallengeTaskList, which
 * picks the window's state and fills the task rows. _stageIndex ties the two together: it names
 * the selected stage and lets OnSnapped ignore a stop at a stage that is already selected.
 */
using System.Globalization;
using System.Numerics;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Meta.Features.Quests;

/// <content>The challenge: a row of stages, and the tasks of the one in the middle.</content>
public sealed partial class QuestsWindow
{
    /// <summary>
    /// Time for each stage passed, so a scroll from stage 1 to stage 4 takes 0.6 seconds.
    /// </summary>
    private const float SecondsAStage = 0.2f;
    private const int ManyTasks = 5;

    private readonly List<QuestWidget> _widgetsChallenge = [];

    private ChallengeData? _challengeData;
    /// <summary>
    /// Index of the selected stage. During a smooth scroll it already names the target, while the
    /// rows still show the tasks of the stage before.
    /// </summary>
    private int _stageIndex;

    /// <summary>
    /// Whether the list of stages scrolls smoothly when it next moves to the current stage. Otherwise it jumps there.
    /// </summary>
    private bool _doChallengeStageTween;

    /// <summary>
    /// Where the list was when a scroll last began or ended. OnScrollingChanged compares against it
    /// to find the direction.
    /// </summary>
    private float _scrollPosition;

    private ScrollerReference Stages => GetScroller(ScrollerRole.Items)!;

    private ScrollArea TaskArea => GetObject(ObjectRole.Container)!.Get<ScrollArea>()!;

    private void OpenChallenge()
    {
        // The window can be opened again, so everything left from the last time is reset before
        // the handlers are attached. They are removed through WhileOpened.
        var list = Stages.Scroller;
        (_stageIndex, _scrollPosition, _doChallengeStageTween) = (0, 0f, false);
        Streams.AddRange(
            WhileOpened,
            Observable.FromEvent<int>(h => list.Snapped += h, h => list.Snapped -= h).Subscribe(OnSnapped),
            Observable.FromEvent<bool>(h => list.ScrollingChanged += h, h => list.ScrollingChanged -= h).Subscribe(OnScrollingChanged));
        ShowChallenge();
        GetContainer(ContainerRole.ChallengeItems)!.Clear();

        // If the window was closed while the tasks scrolled up, the area still shows others than the first.
        TaskArea.Offset = Vector2.Zero;
    }

    private void ShowChallenge()
    {
        // Null if the player has no challenge; the list of stages is then emptied.
        _challengeData = userInfo.ChallengeCollectionData.ChallengeCollection.FirstOrDefault();
        Stages.RefreshData(() =>
        {
            foreach (var stage in _challengeData?.StageCollection ?? [])
            {
                Stages.AddItem(ScrollerItemRole.Item, stage, OnUpdateChallengeStageRow);
            }
        });
    }

    private void OnChallengeUpdated()
    {
        // Only flags are set here, so several changes in a row cost one refresh. The move to the
        // next stage will then be smooth.
        if (_challengeData is { ChallengeCollectionData.IgnoreUpdate: false })
        {
            _needUpdateChallenges = _needUpdateNotifications = _doChallengeStageTween = true;
        }
    }

    private void OnGoToCurrentChallengeStageClicked()
    {
        _doChallengeStageTween = true;
        GoToCurrentChallengeStage();
    }

    private void GoToCurrentChallengeStage()
    {
        // The next challenge may have begun.
        if (_challengeData != userInfo.ChallengeCollectionData.ChallengeCollection.FirstOrDefault())
        {
            (_stageIndex, _doChallengeStageTween) = (0, false);
            ShowChallenge();
        }

        // Without a challenge or stages there is nothing to scroll to, so the window shows the
        // completed state.
        if (_challengeData is not { StageCollection: { Count: > 0 } stages })
        {
            SetState(StateRole.ChallengeCompleted);
            return;
        }

        // The id of the current stage serves as its index in the list. A completed challenge stays
        // on its last stage, and index 0 is used if there is no current stage.
        var target = _challengeData.IsCompleted() ? stages.Count - 1 : _challengeData.CurrentStage?.Id ?? 0;
        // A scroll to the stage already selected would cover no distance, so its tasks are
        // refreshed at once.
        var isInstant = !_doChallengeStageTween || target == _stageIndex;
        _doChallengeStageTween = !isInstant;
        // Must be taken before _stageIndex is overwritten in the next line. Setting the index
        // before the scroll makes OnSnapped ignore the arrival, and the tasks are filled by the
        // callback instead.
        var way = Math.Abs(_stageIndex - target);
        _stageIndex = target;
        if (isInstant)
        {
            UpdateChallengeTaskList(target);
            Stages.Scroller.JumpToDataIndex(target, 0.5f, 0.5f);
            _scrollPosition = Stages.Scroller.ScrollPosition;
            return;
        }

        // Taken now, so that the callback asks about this opening of the window, even if the
        // window has been closed and opened again during the scroll.
        var closed = Closed;
        Stages.Scroller.JumpToDataIndex(target, 0.5f, 0.5f, seconds: way * SecondsAStage, completed: () =>
        {
            if (!closed.IsCancellationRequested)
            {
                _scrollPosition = Stages.Scroller.ScrollPosition;
                UpdateChallengeTaskList(_stageIndex);
            }
        });
    }

    private void OnSnapped(int stage)
    {
        _scrollPosition = Stages.Scroller.ScrollPosition;
        // While a task row is disappearing, the tasks aren't replaced, because FillRows would cut
        // its animation short.
        if (stage != _stageIndex && !IsLeaving(_widgetsChallenge))
        {
            UpdateChallengeTaskList(stage);
        }
    }

    /// <summary>
    /// Makes the list stop at the next stage in the direction in which the player scrolls, even after a short move.
    /// </summary>
    private void OnScrollingChanged(bool isScrolling)
    {
        var list = Stages.Scroller;
        if (isScrolling)
        {
            // If the list was at 200 and is now at 215, the offset becomes 1; at 185 it becomes 0.
            // An unmoved list uses the middle.
            list.SnapWatchOffset = list.ScrollPosition.CompareTo(_scrollPosition) switch { > 0 => 1f, < 0 => 0f, _ => 0.5f };
        }

        _scrollPosition = list.ScrollPosition;
    }

    private void UpdateChallengeTaskList(int index)
    {
        _stageIndex = index;
        // An index outside the list, or no challenge, leaves the task list empty.
        if (_challengeData?.StageCollection.ElementAtOrDefault(index) is not { } stage)
        {
            FillRows<ChallengeTaskData>(ContainerRole.ChallengeItems, _widgetsChallenge, [], static (_, _, _) => { });
            return;
        }

        // A stage opens when all tasks of the one before are finished; the first has none before
        // it. A stage that is completed or not yet open gets no task rows.
        var isOpen = !stage.IsCompleted && (stage.PrevStage is null || stage.PrevStage.IsAllTasksFinished());
        SetState(stage.IsCompleted ? StateRole.ChallengeCompleted : isOpen ? StateRole.Challenge : StateRole.ChallengePrevNotCompleted);
        if (_challengeData.IsCompleted())
        {
            // The challenge is complete, so there is no current stage to return to.
            GetButton(ButtonRole.PrevStage)!.Button.Node.ActiveSelf = false;
            // Replaces the completed state set above, but only on the last stage and when the
            // whole collection is complete.
            if (stage == _challengeData.StageCollection[^1] && userInfo.ChallengeCollectionData.IsCompleted)
            {
                SetState(StateRole.FullyFinished);
            }
        }

        FillRows(
            ContainerRole.ChallengeItems, _widgetsChallenge, isOpen ? stage.GetTaskList() : [],
            (widget, task, view) => widget.Init(task, view, Storage));
        // The scroll below measures the content, so the layout must already include the new rows.
        GetObject(ObjectRole.Container)!.Rect!.RebuildLayout();
        AnimateChallengesListIfNeed(stage);
    }

    /// <summary>If a stage has many tasks, scrolls through them once to show that there are more below.</summary>
    private void AnimateChallengesListIfNeed(ChallengeStageData stage)
    {
        // Challenge 7 and stage 2 give "challenge_7_2". The invariant culture keeps the stored key
        // the same in every language.
        var key = string.Create(CultureInfo.InvariantCulture, $"challenge_{stage.ChallengeData.Id}_{stage.Id}");
        if (userInfo.KeyValue.TryGetValue(key, out var known) && known.Length > 0)
        {
            return;
        }

        // Stored before the tasks are counted, so each stage is considered only the first time it
        // is shown, even if it had too few tasks then.
        userInfo.SetValue(key, "1");
        if (stage.GetAvailableOrCompletedTasksNum() < ManyTasks)
        {
            return;
        }

        var area = TaskArea;
        // Content of 900 in an area of 600 gives 300; content that fits gives 0. The area starts
        // at this end and, after half a second, scrolls back to the top.
        var end = Math.Max(0f, area.Content!.Size.Y - area.Node.Rect!.Size.Y);
        area.Offset = new Vector2(0f, end);
        var way = Tween.To(() => area.Offset.Y, y => area.Offset = new Vector2(0f, y), 0f, 0.5f).SetTarget(area).SetDelay(0.5f);
        // Stops the scroll when the window closes. OpenChallenge resets the offset that this may
        // leave behind.
        WhileOpened.Add(Disposable.Create(() => way.Kill()));
    }

    private void OnUpdateChallengeStageRow(ScrollerRow<ChallengeStageData> row)
    {
        FillStageRow(row);
        row.View!.OnClick(ButtonRole.Take, () => OnChallengeStageRewardClick(row.Data));
        // Lets a visible stage follow its progress without a rebuild of the whole list. The
        // subscription ends when the row is no longer visible.
        row.WhileVisible.Add(Streams.Subscribe(SyncEvent.ChallengeUpdated, () => FillStageRow(row)));
    }

    private static void FillStageRow(ScrollerRow<ChallengeStageData> row)
    {
        var (view, stage) = (row.View!, row.Data);
        if (stage.Proto.Reward?.Data is Bonus.BonusLootbox { LootboxId: { } chest })
        {
            chest.FillView(view.GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
        }

        view.SetState(stage.IsCompleted ? StateRole.Complete : StateRole.Active);
        view.SetText(TextRole.Name, stage.Proto.Title);
        view.SetProgress(SliderRole.Progress, stage.GetFinishedTasksNum(), stage.TaskCollection.Count);
        view.SetText(TextRole.Progress, $"{stage.GetFinishedTasksNum()}/{stage.TaskCollection.Count}");
    }

    private void OnChallengeStageRewardClick(ChallengeStageData stage)
    {
        // Only a card or a chest of an uncompleted stage has a popup to explain it; a click on
        // other rewards does nothing.
        if (stage.IsCompleted)
        {
            SetState(StateRole.FadeIn);
        }
        else if (stage.Proto.Reward is { Data: Bonus.BonusCard or Bonus.BonusLootbox } reward)
        {
            reward.ShowInfoPopup(Refs, userInfo);
        }
    }
}
