using Kesh.Client.App.Player;
using Kesh.Client.App.Player.Quests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;

namespace Kesh.Client.Battle.Screens;

/// <summary>The quests that a fight has brought on, one page for each.</summary>
public sealed class ProgressPages(ReferenceView window, UserInfo user)
{
    private const string BattlePassScores = "BATLLE_PASS_SCORES";
    private const float SameProgress = 0.01f;

    private readonly List<IQuestInfo> _items = [];
    private int _page;

    private ReferenceView View => window.GetInnerRef(InnerRefRole.Quests)!;

    public void Rebuild()
    {
        _items.Clear();
        user.GetQuestsProgress(_items);
        user.ChallengeCollectionData.GetProgressedTasks(_items);
        Sort(_items);
        if (_items.Count == 0)
        {
            _ = window.SetState(StateRole.NoQuests);
            return;
        }

        _ = window.SetState(StateRole.Quests);
        window.SetTextValues(TextRole.Count, _items.Count);
        _page = _page < _items.Count ? _page : 0;
        Show();
    }

    /// <param name="step">Pages to go on, or back.</param>
    public void Turn(int step)
    {
        var page = Math.Clamp(_page + step, 0, Math.Max(0, _items.Count - 1));
        if (page != _page)
        {
            _page = page;
            Show();
        }
    }

    /// <summary>The furthest first. Almost the same counts as the same, which is no true order: only neighbours may change places.</summary>
    internal static void Sort(List<IQuestInfo> items)
    {
        for (var i = 1; i < items.Count; i++)
        {
            var item = items[i];
            var at = i;
            for (; at > 0 && Compare(items[at - 1], item) > 0; at--)
            {
                items[at] = items[at - 1];
            }

            items[at] = item;
        }
    }

    private static int Compare(IQuestInfo a, IQuestInfo b)
    {
        if (Math.Abs(b.Progress - a.Progress) >= SameProgress)
        {
            return b.Progress.CompareTo(a.Progress);
        }

        var byPriority = a.VisualPriorityProgress().CompareTo(b.VisualPriorityProgress());
        return byPriority != 0 ? byPriority : a.Id.CompareTo(b.Id);
    }

    private void Show()
    {
        window.SetText(TextRole.Page, $"{_page + 1}/{_items.Count}");
        var view = View;
        _ = view.SetState(StateRole.Reset);
        var rewards = view.GetContainer(ContainerRole.Rewards)!;
        rewards.Clear();
        var item = _items[_page];
        switch (item)
        {
            case QuestInfo { QuestStatic: { } quest }:
                Show(view, quest.Icon, quest.Description);
                foreach (var bonus in quest.BonusId?.Elements ?? [])
                {
                    if (bonus.Data?.Data is Bonus.BonusSkill { Skill.Code: BattlePassScores } points)
                    {
                        var reward = rewards.AddReferenceView();
                        _ = reward.SetState(StateRole.Token);
                        reward.SetText(TextRole.Count, points.Value);
                        break;
                    }
                }

                break;
            case ChallengeTaskData task:
                Show(view, task.Proto.TaskId?.Icon ?? "", task.Title);
                if (task.Proto.Reward?.Data is Bonus.BonusMoney { MoneyType: { } money } bonusMoney)
                {
                    var reward = rewards.AddReferenceView();
                    _ = reward.SetState(MoneyIdExt.GetMoneyId(money.Code).GetStateRole());
                    reward.SetText(TextRole.Count, bonusMoney.Money);
                }

                break;
        }

        ShowProgress(view, item);
    }

    private static void Show(ReferenceView view, string icon, string? title)
    {
        if (icon != "")
        {
            view.SetImage(ImageRole.Icon, icon);
        }

        view.SetText(TextRole.Description, title);
    }

    private static void ShowProgress(ReferenceView view, IQuestInfo item)
    {
        var isDone = item.Value >= item.Goal;
        var gained = item.Value - item.PrevValue;
        _ = view.SetState(gained > 0 && !isDone ? StateRole.BubbleOn : StateRole.BubbleOff);
        view.SetText(TextRole.BubbleText, $"+{gained}");
        var slider = view.GetSlider(SliderRole.Progress)!;
        (slider.Min, slider.Max, slider.Value) = (0f, 1f, isDone ? 1f : (float)item.Value / item.Goal);
        view.SetText(TextRole.Progress, isDone ? view.GetPhrase("QuestItem_tmp_02") : $"{item.Value}/{item.Goal}");
    }
}
