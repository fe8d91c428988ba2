/*
 * Shows the event's stages as tabs and the tasks of the selected stage as a list. UpdateTabBar
 * settles the selection, refills the tabs and then the list, and a click on another tab calls it
 * again with that tab's index. Stages up to the current one are unlocked; this flag is passed down
 * to the tabs and tasks, where it decides their look and whether a reward can be taken. TakeTask
 * sends the claim through Take and applies the reply.
 */
using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Adventure;

/// <content>The stages of the event and the tasks of the selected one.</content>
public sealed partial class EventQuestsWindow
{
    /// <param name="selectedTab">
    /// Index of the stage to select; -1 selects the first stage with a reward to take, or the current one if there is
    /// none.
    /// </param>
    private void UpdateTabBar(int selectedTab)
    {
        var stages = _adventure.StageCollection;
        var current = stages.IndexOf(_adventure.CurrentStage!);
        if (selectedTab < 0)
        {
            var waiting = stages.FindIndex(static stage => stage.GetNumCompletedGoals() > 0);
            // A stage after the current one isn't selected automatically, even with completed
            // goals. If the current index is 2, a first match at 1 selects 1, while a first match
            // at 3 selects 2.
            selectedTab = waiting >= 0 && waiting <= current ? waiting : current;
        }

        // Must be stored before the tabs are filled, because FillTab compares each index with this
        // field.
        _selectedTab = selectedTab;
        GetContainer(ContainerRole.Pages)!.FillWithItems(stages.Index(), (view, tab) => FillTab(view, tab.Index, tab.Item, tab.Index <= current));
        UpdateQuestList(stages[selectedTab], selectedTab <= current);
    }

    private void FillTab(ReferenceView view, int index, AdventureStageData stage, bool isUnlocked)
    {
        // The four labels all get the stage's id, so the number is right whichever look the state
        // below selects.
        foreach (var role in (ReadOnlySpan<TextRole>)
                 [TextRole.SelectedActiveDay, TextRole.SelectedInactiveDay, TextRole.NormalActiveDay, TextRole.NormalInactiveDay])
        {
            view.SetTextValues(role, stage.Id);
        }

        _ = view.SetState(isUnlocked && stage.GetNumCompletedGoals() > 0 ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
        _ = view.SetState((index == _selectedTab, isUnlocked) switch
        {
            (true, true) => StateRole.Selected,
            (true, false) => StateRole.SelectedInactive,
            (false, true) => StateRole.Normal,
            (false, false) => StateRole.NormalInactive,
        });
        // Locked tabs react to clicks as well: the player can look at their tasks, which are then
        // shown as inactive.
        view.OnClick(ButtonRole.Select, () =>
        {
            if (index != _selectedTab)
            {
                UpdateTabBar(index);
            }
        });
    }

    /// <summary>
    /// The id settles ties, so goals of equal priority keep the same order whenever the list is
    /// refilled.
    /// </summary>
    private void UpdateQuestList(AdventureStageData stage, bool isUnlocked) => GetContainer(ContainerRole.Items)!.FillWithItems(
        stage.GoalCollection.OrderBy(static goal => goal.VisualPriorityProgress()).ThenBy(static goal => goal.Id),
        (view, goal) => FillQuest(view, stage, goal, isUnlocked));

    private void FillQuest(ReferenceView view, AdventureStageData stage, AdventureGoalData goal, bool isUnlocked)
    {
        if (Storage.AdventureTasks.GetValueOrDefault(goal.Id) is not { } task)
        {
            return;
        }

        view.SetText(TextRole.Description, task.Title);
        view.SetImage(ImageRole.Icon, task.Icon);
        // The text is capped at the goal: a value of 12 with a goal of 10 reads as 10 of 10.
        view.SetText(TextRole.Progress, Amount.OfGoal(Math.Min(goal.Value, goal.Goal), goal.Goal));
        // Matches the level by its Index, not by its position in the list. Without a match, the
        // rewards, bar and states below aren't set.
        if (task.Stages.Find(level => level.Index == goal.Stage) is not { } level)
        {
            Log.Error($"Stage {goal.Stage} not found in AdventureTasks {task.Title}");
            return;
        }

        // The names of the two views are swapped: the "second" view shows the task's first reward.
        Bonus.BonusMoney[] rewards = [.. level.Reward.Select(static reward => reward.Data).OfType<Bonus.BonusMoney>()];
        ShowReward(InnerRefRole.SecondRewardItem, rewards.ElementAtOrDefault(0));
        ShowReward(InnerRefRole.FirstRewardItem, rewards.ElementAtOrDefault(1));
        view.SetProgress(SliderRole.Progress, goal.Value, goal.Goal);
        _ = view.SetState(isUnlocked ? StateRole.Active : StateRole.Inactive);
        // Refines the Active state set just above. In a locked stage, even a completed task stays
        // Inactive and gets no click handler.
        if (isUnlocked && goal.Status is (QuestInfo.Complete or QuestInfo.Finished))
        {
            _ = view.SetState(goal.Status == QuestInfo.Complete ? StateRole.Collectable : StateRole.Collected);
        }

        if (isUnlocked && goal.Status == QuestInfo.Complete)
        {
            view.OnClick(ButtonRole.Select, () => TakeTask(view, stage, goal, rewards));
        }

        // Hides the slot when there is no such reward, so a task with a single money reward shows
        // one slot.
        void ShowReward(InnerRefRole role, Bonus.BonusMoney? money)
        {
            var reward = view.GetInnerRef(role)!;
            reward.Node.ActiveSelf = money != null;
            if (money?.MoneyType is { } type)
            {
                _ = reward.SetState(isUnlocked ? StateRole.Active : StateRole.Inactive);
                type.FillView(reward, money.Money);
                reward.SetText(TextRole.Count, $"x{money.Money}");
            }
        }
    }

    /// <summary>
    /// The reply's user data is applied before its rewards are taken. The emitters run only if
    /// isOpened is true, since they start from this window's view, and they use the same swapped
    /// slots as FillQuest.
    /// </summary>
    private void TakeTask(ReferenceView view, AdventureStageData stage, AdventureGoalData goal, Bonus.BonusMoney[] rewards) =>
        Take(new AdventureFinishQuestCommand(_adventure.Id, stage.Id, goal.Id), (reply, isOpened) =>
        {
            Streams.Raise(SyncEvent.UpdateUserInfo, reply["data"]);
            userInfo.TakeRewards(reply);
            if (isOpened)
            {
                view.GetInnerRef(InnerRefRole.SecondRewardItem)!.RunEmitter(rewards.ElementAtOrDefault(0), CurrencyType.DoubleToken);
                view.GetInnerRef(InnerRefRole.FirstRewardItem)!.RunEmitter(rewards.ElementAtOrDefault(1), CurrencyType.DoubleToken);
            }
        });
}
