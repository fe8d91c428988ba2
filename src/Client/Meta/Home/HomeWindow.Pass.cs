/*
 * Fills the battle pass panel and the quest button. UpdateBattlePassPanel chooses between no pass,
 * a reward to collect and the progress towards the next reward, and then runs UpdateQuests, which
 * depends on the same tutorial and season conditions. Both look up the season by the server time
 * on each call, so no ended season is kept. UpdateQuestNotifications also runs alone when only the
 * counts or the availability of ads change.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Home;

/// <content>The battle pass of the season, and the quests.</content>
public sealed partial class HomeWindow
{
    private BattlePassSeason? Season => Storage.SeasonSettings.GetCurrentSeason(serverTime.UtcNow)?.BattlePassRewards;

    private void UpdateBattlePassPanel()
    {
        if (!userInfo.IsHardTutorialComplete || Season is not { } season)
        {
            SetState(StateRole.BattlePassInactive);
        }
        else
        {
            SetImage(ImageRole.BattlePass, season.HomeImage);
            SetState(userInfo.WithPremium ? StateRole.BattlePassPremium : StateRole.BattlePassFree);
            if (HasCollectableBattlePassReward(season))
            {
                SetState(StateRole.BattlePassReward);
            }
            else
            {
                SetState(StateRole.BattlePassActive);
                ShowPassProgress(season);
            }
        }

        UpdateQuests();
    }

    private void ShowPassProgress(BattlePassSeason season)
    {
        // The shown points already include those from double tokens whose icons are still flying. Subtract these until
        // they have landed.
        var flying = Math.Max(0, DoubleTokenWrapper.Value.CurrentValue - userInfo.DoubleTokens.Value);
        // With 120 shown points, 30 shown double tokens and 20 in the user data, 10 are still
        // flying and 110 points remain.
        var points = TokenWrapper.Value.CurrentValue - flying;
        // Points beyond the last stage fill bonus levels of equal size. With a last stage at 1000,
        // a bonus level of 200 and 1250 points, over is 250 and the bar shows 50 / 200.
        var over = points - (season.Stages.Count > 0 ? season.Stages[^1].Points : 0);
        var (value, levelPoints, next) = (0, 0, 0);
        if (over >= 0)
        {
            SetState(StateRole.ProgressBarGoldCoin);
            levelPoints = season.BonusLevelPoints;
            // A bonus level of 0 points would make the remainder a division by zero.
            value = levelPoints > 0 ? over % levelPoints : over;
        }
        else
        {
            var lower = 0;
            foreach (var stage in season.Stages)
            {
                // A skipped stage doesn't move lower, so its range becomes part of the next stage
                // that has a bonus.
                if (stage.Bonus is not { Elements.Count: > 0 })
                {
                    continue;
                }

                // Both ends are included and the loop goes on, so the higher stage wins on a
                // border. With stages at 100 and 250, 100 points first give 100 / 100 and then 0 /
                // 150. This relies on stages in ascending order.
                if (lower <= points && points <= stage.Points)
                {
                    (value, levelPoints, next) = (points - lower, stage.Points - lower, stage.Index);
                }

                lower = stage.Points;
            }
        }

        SetProgress(SliderRole.Progress, value, levelPoints);
        SetText(TextRole.Progress, $"{value} / {levelPoints}");
        SetText(TextRole.NextLevel, next);
    }

    private bool HasCollectableBattlePassReward(BattlePassSeason season)
    {
        foreach (var stage in season.Stages)
        {
            // The first stage out of reach ends the search, which also relies on ascending order.
            // The stage's points are its key in both collections of taken rewards.
            if (stage.Points > userInfo.BattlePassScores.Value)
            {
                return false;
            }

            if (!userInfo.CollectedBattlePassRewards.Contains(stage.Points)
                || (userInfo.WithPremium && !userInfo.CollectedBattlePassPremiumRewards.Contains(stage.Points)))
            {
                return true;
            }
        }

        return false;
    }

    private void UpdateQuests()
    {
        QuestView.SetState(StateRole.Reset);
        if (!userInfo.IsHardTutorialComplete || Season == null)
        {
            QuestView.SetState(StateRole.Unavailable);
            return;
        }

        QuestView.SetState(StateRole.Active);
        UpdateQuestNotifications();
    }

    private void UpdateQuestNotifications()
    {
        const QuestInfo.QuestTypeE Any = QuestInfo.QuestTypeE.Any;
        var challenges = userInfo.ChallengeCollectionData;
        var fresh = userInfo.NewQuestsNumber(Any) + challenges.GetNewTasksNum();
        var done = userInfo.CompleteQuestsNumber(Any) + challenges.GetCompletedTasksNum();
        // Reset comes first because no other state is set below when there is nothing to report.
        QuestView.SetState(StateRole.Reset);
        if (done > 0 || fresh > 0)
        {
            // Completed quests take priority: with 2 completed and 3 new ones, the button shows
            // Complete and 2. Ads are considered only if both counts are 0.
            QuestView.SetState(done > 0 ? StateRole.Complete : StateRole.New);
            QuestView.SetText(TextRole.Count, done > 0 ? done : fresh);
        }
        else if (appContext.IsAdAvail.Value && userInfo.HasAdQuestAvailable(Any))
        {
            QuestView.SetState(StateRole.Watchable);
        }
    }
}
