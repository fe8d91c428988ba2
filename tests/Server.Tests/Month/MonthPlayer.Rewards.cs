/*
 * Collects every kind of reward that the simulated player looks for, each with one command to the
 * server. TakeAll goes through the sources in a fixed order and passes the expected worth to Take,
 * which books the income and lets a few seconds pass. A refused command books nothing and costs no
 * time, so some rewards are simply asked for without a check. The loops mostly run over copies
 * made with ToList, because the commands change the state that they read.
 */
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

        // The gift is asked for on each call, and the server's refusal is what limits it.
        Take("daily gift", WorthOfDay(), "dailyRewardGet");
        foreach (var (key, letter) in Map("mail").Content.ToList())
        {
            if (!letter.GetBool("deleted") && !letter.GetBool("earned") && letter["bonusLog"].AssocSize() > 0)
            {
                Take("letters", letter["bonusLog"].ToList().Sum(entry => Worth(new Bonus(_storage, entry))), "getRewardLetter", ("key", key));
            }
        }

        foreach (var (quest, entry) in Map("quests").Content.ToList())
        {
            if (entry.GetInt("status") == RewardWaits)
            {
                Take("quests", Worth(_storage.Quests[int.Parse(quest)].BonusId), "finishQuest", ("questId", int.Parse(quest)));
            }
        }

        TakeOfChallenges();
        TakeOfEvents();
        // Read after the quests, challenges and events, since their rewards can contain points
        // that reach another stage.
        var points = Player.GetSkill(Skill.BattlePassScores);
        var collected = Map("battlePassRewardCollected");
        foreach (var stage in _storage.SeasonSettings.GetBattlePassSeason(Clock.Now.UtcDateTime)?.Stages.Where(stage => stage.Points <= points) ?? [])
        {
            foreach (var isPremium in (bool[])[false, true])
            {
                // Collected stages are stored under their points, separately for both tracks. A
                // stage at 300 points has the key "300" in "free" and, for owners of the pass, in
                // "premium".
                if ((!isPremium || Player.HasPremium) && !collected[isPremium ? "premium" : "free"].ContainsKey($"{stage.Points}"))
                {
                    var reward = isPremium ? stage.PremiumBonus : stage.Bonus;
                    Take("pass", Worth(reward), "battlePassRewardCollect", ("points", stage.Points), ("isPremium", isPremium ? 1 : 0));
                }
            }
        }

        // The condition does the work: each pass collects one leftover of the last season. A
        // refusal also ends the loop, which would otherwise never stop.
        while (Map(SeasonPass.Leftovers).AssocSize() > 0
            && Take("pass", Map(SeasonPass.Leftovers).Content.Last().Value.GetInt("money"), "battlePassGetRewardLastSeason"))
        {
        }

        // The highest rating ever reached counts, so a player who climbed to 500 and fell to 450
        // still gets the reward for 500.
        foreach (var reward in _storage.SortedLeagues.SelectMany(static league => league.RatingRewards).Where(reward => reward.Rating <= Player.RatingMax))
        {
            if (!Map("leagueRewardsCollected").ContainsKey($"{reward.Rating}"))
            {
                Take("ladder", Worth(reward.Bonus), "leagueRewardCollect", ("rating", reward.Rating));
            }
        }
    }

    private void TakeOfChallenges()
    {
        foreach (var (id, challenge) in Map("challenges").Content.ToList())
        {
            foreach (var (stage, entry) in challenge["stages"].Content.ToList())
            {
                // Stages and tasks are numbered from 1 in the state, but the lists of the content
                // begin at 0. Stage "1" is therefore Stages[0].
                var record = _storage.Challenges[int.Parse(id)].Stages[int.Parse(stage) - 1];
                foreach (var (task, goal) in entry["tasks"].Content.ToList())
                {
                    if (goal.GetInt("status") == RewardWaits)
                    {
                        Take(
                            "career", Worth(record.Tasks[int.Parse(task) - 1].Reward), "challengeFinishQuest",
                            ("challengeId", int.Parse(id)), ("stageNum", int.Parse(stage)), ("taskIndex", int.Parse(task)));
                    }
                }

                // Nothing here checks whether all tasks of the stage are done. The server decides,
                // and Take returns false if it's too early.
                if (!entry.GetBool("complete"))
                {
                    Take("career", Worth(record.Reward), "challengeCollectReward", ("challengeId", int.Parse(id)), ("stageNum", int.Parse(stage)));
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
                    // A task has several stages of its own, so it can be ready again right after
                    // its reward was taken. The state is read anew on each pass, and the worth
                    // always belongs to the present stage.
                    while (Map("adventures")[id]["stages"][stage][task] is var state && state.GetInt("status") == RewardWaits && Take(
                        "events", WorthOfTask(task, state), "adventureFinishQuest",
                        ("adventureId", adventure.Id), ("stage", int.Parse(stage)), ("taskId", int.Parse(task))))
                    {
                    }
                }
            }

            // Follows the tasks because progress is measured in the event's own currency, which
            // their rewards may have just increased.
            foreach (var step in adventure.Progress.Where(step => step.Points <= Player.GetMoney(adventure.MoneyType?.Code ?? 0)))
            {
                if (!Map("adventures")[id]["rewards"].ContainsKey($"{step.Points}"))
                {
                    Take("events", Worth(step.Reward), "adventureCollectReward", ("adventureId", adventure.Id), ("points", step.Points));
                }
            }
        }
    }

    private void VisitNeighbours()
    {
        // Finds one community that has a bonus and hasn't paid it yet. PlayDay calls this once, so
        // the player visits at most one per evening.
        if (_storage.Communities.Values.FirstOrDefault(
            place => place.BonusId != null && !Map("communityRewards").ContainsKey($"{place.Id}")) is { } community)
        {
            Ask("visitCommunity", ("communityId", community.Id));
            Take("neighbours", Worth(community.BonusId), "getCommunityReward", ("communityId", community.Id));
        }
    }
}
