using Kesh.Content.Economy;
using Kesh.Server.Seasons;

namespace Kesh.Server.Month;

/// <content>The rewards that the player collects.</content>
internal sealed partial class MonthPlayer
{
    private void TakeAll()
    {
        if (LeavesRewards)
        {
            return;
        }

        Take("daily gift", "dailyRewardGet");
        foreach (var (key, letter) in Map("mail").Content.ToList())
        {
            if (!letter.GetBool("deleted") && !letter.GetBool("earned") && letter["bonusLog"].AssocSize() > 0)
            {
                Take("letters", "getRewardLetter", ("key", key));
            }
        }

        foreach (var (quest, entry) in Map("quests").Content.ToList())
        {
            if (entry.GetInt("status") == RewardWaits)
            {
                Take("quests", "finishQuest", ("questId", int.Parse(quest)));
            }
        }

        TakeOfChallenges();
        TakeOfEvents();
        var points = Player.GetSkill(Skill.BattlePassScores);
        var collected = Map("battlePassRewardCollected");
        foreach (var stage in _storage.SeasonSettings.GetBattlePassSeason(Clock.Now.UtcDateTime)?.Stages.Where(stage => stage.Points <= points) ?? [])
        {
            foreach (var isPremium in (bool[])[false, true])
            {
                if ((!isPremium || Player.HasPremium) && !collected[isPremium ? "premium" : "free"].ContainsKey($"{stage.Points}"))
                {
                    Take("pass", "battlePassRewardCollect", ("points", stage.Points), ("isPremium", isPremium ? 1 : 0));
                }
            }
        }

        while (Map(SeasonPass.Leftovers).AssocSize() > 0 && Take("pass", "battlePassGetRewardLastSeason"))
        {
        }

        foreach (var reward in _storage.SortedLeagues.SelectMany(static league => league.RatingRewards).Where(reward => reward.Rating <= Player.RatingMax))
        {
            if (!Map("leagueRewardsCollected").ContainsKey($"{reward.Rating}"))
            {
                Take("ladder", "leagueRewardCollect", ("rating", reward.Rating));
            }
        }
    }

    private void TakeOfChallenges()
    {
        foreach (var (id, challenge) in Map("challenges").Content.ToList())
        {
            foreach (var (stage, entry) in challenge["stages"].Content.ToList())
            {
                foreach (var (task, goal) in entry["tasks"].Content.ToList())
                {
                    if (goal.GetInt("status") == RewardWaits)
                    {
                        Take("quests", "challengeFinishQuest", ("challengeId", int.Parse(id)), ("stageNum", int.Parse(stage)), ("taskIndex", int.Parse(task)));
                    }
                }

                if (!entry.GetBool("complete"))
                {
                    Take("quests", "challengeCollectReward", ("challengeId", int.Parse(id)), ("stageNum", int.Parse(stage)));
                }
            }
        }
    }

    private void TakeOfEvents()
    {
        foreach (var (id, _) in Map("adventures").Content.Where(static entry => entry.Value.GetInt("openStages") > 0).ToList())
        {
            var adventure = _storage.Adventures[int.Parse(id)];
            foreach (var (stage, goals) in Map("adventures")[id]["stages"].Content.ToList())
            {
                foreach (var (task, goal) in goals.Content.ToList())
                {
                    while (Map("adventures")[id]["stages"][stage][task].GetInt("status") == RewardWaits
                        && Take("events", "adventureFinishQuest", ("adventureId", adventure.Id), ("stage", int.Parse(stage)), ("taskId", int.Parse(task))))
                    {
                    }
                }
            }

            foreach (var step in adventure.Progress.Where(step => step.Points <= Player.GetMoney(adventure.MoneyType?.Code ?? 0)))
            {
                if (!Map("adventures")[id]["rewards"].ContainsKey($"{step.Points}"))
                {
                    Take("events", "adventureCollectReward", ("adventureId", adventure.Id), ("points", step.Points));
                }
            }
        }
    }

    private void VisitNeighbours()
    {
        foreach (var id in _storage.Communities.Keys.Where(id => !Map("communityRewards").ContainsKey($"{id}")).Take(1))
        {
            Ask("visitCommunity", ("communityId", id));
            Take("neighbours", "getCommunityReward", ("communityId", id));
        }
    }
}
