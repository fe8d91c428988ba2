/*
 * Fills one reusable view with one item: a quest, an adventure task, a challenge or a video offer.
 * Show clears what the previous item left, picks a helper by the item's runtime type, and then
 * fills the fields that all kinds share. The helpers set their own states, icons and rewards and
 * return the title, value, goal and gain. Offers, unknown types and failed lookups return the
 * default tuple, so the shared code must cope with a null title and a goal of 0.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Quests;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows a quest or task in which the player has made progress during the battle, or an offer for watching a video.
/// </summary>
public sealed class ProgressPage(ReferenceView view, UserInfo user, Storage storage)
{
    /// <summary>The chest that the player can get for watching a video.</summary>
    public required FightVideoChest Chest { get; init; }

    public required Action OnChest { get; init; }

    public required Action OnHeart { get; init; }

    private ContainerView Rewards => view.GetContainer(ContainerRole.Rewards)!;

    public void Show(IQuestInfo item)
    {
        // The view is reused from page to page, so the previous state and rewards must go before a
        // helper adds its own. Clearing later would delete the new rewards.
        view.EndShown();
        _ = view.SetState(StateRole.Reset);
        Rewards.Clear();
        var (title, value, goal, gained) = item switch
        {
            QuestInfo quest => ShowQuest(quest),
            AdventureGoalData task => ShowGoal(task),
            ChallengeTaskData trial => ShowTrial(trial),
            AdVideoChestQuestInfo => ShowChest(),
            HeartsResurrectQuestInfo => ShowHeart(),
            _ => default,
        };
        // The default tuple counts as done, since 0 >= 0, which keeps the bubble off. With a
        // previous value of 4, a value of 7 and a goal of 10, the bubble shows +3; at 10 of 10 it
        // is hidden and a phrase replaces the numbers.
        var isDone = value >= goal;
        _ = view.SetState(gained > 0 && !isDone ? StateRole.BubbleOn : StateRole.BubbleOff);
        view.SetText(TextRole.BubbleText, $"+{new Amount(gained)}");
        view.SetProgress(SliderRole.Progress, value, goal);
        view.SetText(TextRole.Progress, isDone ? view.GetPhrase("QuestItem_tmp_02") : Amount.OfGoal(value, goal));
        view.SetText(TextRole.Description, title);
    }

    private static (string? Title, int Value, int Goal, int Gained) Tell(string? title, IQuestInfo item) =>
        (title, item.Value, item.Goal, item.Value - item.PrevValue);

    /// <summary>
    /// Only the id and the numbers come from the item. Icon, conditions, pay and description come
    /// from the user's quest with that id; without it, nothing is filled in.
    /// </summary>
    private (string? Title, int Value, int Goal, int Gained) ShowQuest(QuestInfo info)
    {
        if (user.Quests.GetValueOrDefault(info.Id)?.QuestStatic is not { } quest)
        {
            return default;
        }

        SetIcon(quest.Icon);
        _ = view.SetState(quest.Conditions is { Data.Count: > 0 } || quest.IsPremium ? StateRole.PremiumBP : StateRole.NonPremiumBP);
        // Locked is set on top of PremiumBP, which a premium quest has just received.
        if (quest.IsPremium && !user.WithPremium)
        {
            _ = view.SetState(StateRole.Locked);
        }

        foreach (var pay in quest.GetPay().Where(static pay => pay.Money == MoneyId.Token))
        {
            AddReward(storage.GetMoneyType((int)pay.Money), pay.Count);
        }

        return Tell(quest.Description, info);
    }

    private (string? Title, int Value, int Goal, int Gained) ShowGoal(AdventureGoalData goal)
    {
        if (!storage.AdventureTasks.TryGetValue(goal.Id, out var task))
        {
            Log.Error($"not found AdventureTasks with id {goal.Id}");
            return default;
        }

        // Stages count from 1, so stage 1 reads element 0. A stage of 0 or beyond the list gives
        // null and ends in the error below.
        if (task.Stages.ElementAtOrDefault(goal.Stage - 1) is not { } stage)
        {
            Log.Error($"not found stage with index {goal.Stage} in task {task.Title}");
            return default;
        }

        SetIcon(user.AdventureCollection.FirstOrDefault()?.Proto.Icon);
        _ = view.SetState(StateRole.FirstFeats);
        foreach (var money in stage.Reward.Select(static reward => reward.Data).OfType<Bonus.BonusMoney>())
        {
            AddReward(money.MoneyType, money.Money);
        }

        return Tell(task.Title, goal);
    }

    /// <summary>
    /// The reward goes into the fixed RewardItem view, not into the Rewards container, so there is
    /// room for one reward only.
    /// </summary>
    private (string? Title, int Value, int Goal, int Gained) ShowTrial(ChallengeTaskData trial)
    {
        SetIcon(trial.Proto.TaskId?.Icon);
        _ = view.SetState(StateRole.Trials);
        var reward = view.GetInnerRef(InnerRefRole.RewardItem)!;
        switch (trial.Proto.Reward?.Data)
        {
            case Bonus.BonusCard card:
                // A specific card shows its own rarity. Without one, the storage picks a rarity
                // for this user, and Common is the last resort.
                _ = reward.SetState((card.CardId?.Rarity ?? storage.FindRandomRarity(card.Rarity, user))?.GetStateRole() ?? StateRole.Common);
                reward.SetText(TextRole.Count, card.Count);
                break;
            case Bonus.BonusMoney money:
                money.MoneyType?.FillView(reward, money.Money);
                break;
        }

        return Tell(trial.Title, trial);
    }

    private (string? Title, int Value, int Goal, int Gained) ShowChest()
    {
        _ = view.SetState(Chest.Chest == storage.VideoSettings.HelpChestId ? StateRole.LoseChest : StateRole.WinChest);
        Chest.Chest?.FillView(view.GetInnerRef(InnerRefRole.ChestItem)!, isOpened: false);
        view.SetText(TextRole.ChestName, Chest.Chest?.Title);
        view.OnClick(ButtonRole.Chest, OnChest);
        return default;
    }

    private (string? Title, int Value, int Goal, int Gained) ShowHeart()
    {
        _ = view.SetState(StateRole.RestoreHeart);
        view.OnClick(ButtonRole.RestoreHeart, OnHeart);
        return default;
    }

    private void SetIcon(string? icon)
    {
        if (!string.IsNullOrEmpty(icon))
        {
            view.SetImage(ImageRole.Icon, icon);
        }
    }

    /// <summary>
    /// If the money type is null, the arguments aren't evaluated either, so no empty view is left
    /// in the container.
    /// </summary>
    private void AddReward(MoneyType? money, int count) => money?.FillView(Rewards.AddReferenceView(), count);
}
