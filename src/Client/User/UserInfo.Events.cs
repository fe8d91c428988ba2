/*
 * Merges the server's mail, events and past battle pass rewards into the player's lists.
 * SnapshotParts calls the three public Update methods with one part of a snapshot each, and they
 * treat missing entries differently: letters are removed, events, stages and goals stay, and the
 * reward list is rebuilt. Known letters and events are changed in place, so references to them
 * stay valid. The remaining public methods read these lists or take a claimed reward off the end.
 */
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Rewards;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Core.Time;

namespace Kesh.Client.User;

/// <content>Mail, events, and rewards of past battle passes.</content>
public sealed partial class UserInfo
{
    /// <param name="mail">All letters by id. Letters that are missing here are removed from the mailbox.</param>
    public void UpdateMailBox(Amf mail)
    {
        var seen = new HashSet<string>();
        foreach (var (id, data) in mail.Content)
        {
            // A letter skipped here doesn't get into seen, so the removal after the loop also
            // drops a copy that is already in the mailbox.
            if (data.GetBool("deleted") || !Storage.Mailings.ContainsKey(data.GetInt("mailId")))
            {
                continue;
            }

            seen.Add(id);
            // Place, day and rewards are read only when a letter is first seen; later messages
            // change just its end and its two flags.
            if (MailBox.Find(known => known.LetterId == id) is not { } letter)
            {
                letter = new MailInfo(id, data.GetInt("mailId"))
                {
                    DateStart = DateTimeUtils.CreateFromUnixTime(data.GetDouble("date_start")),
                    Place = data.GetInt("place"),
                    Day = DateTimeUtils.CreateFromUnixTime(data.GetDouble("day")),
                    BonusList =
                        [.. BonusLogInfo.CreateBonuses(data, Storage, "bonusLog").OrderBy(static bonus => bonus.BonusElementsType)],
                };
                MailBox.Add(letter);
            }

            // Letters with rewards get more time if the player was away.
            letter.DateEnd = DateTimeUtils.CreateFromUnixTime(data.GetDouble("date_end"));
            letter.IsOpened.Value = data.GetBool("read");
            letter.IsEarned.Value = data.GetBool("earned");
        }

        MailBox.RemoveAll(letter => !seen.Contains(letter.LetterId));
        Streams.Raise(SyncEvent.UserMailUpdated);
    }

    /// <param name="adventures">Events by id. Events that are missing here stay as they are.</param>
    public void UpdateAdventureCollection(Amf adventures)
    {
        foreach (var (key, data) in adventures.Content)
        {
            var id = key.ToInt();
            if (!Storage.Adventures.TryGetValue(id, out var proto))
            {
                continue;
            }

            // Remove an earlier run of the same event, because events come back later with a new start time.
            var start = DateTimeUtils.CreateFromUnixTime(data.GetDouble("startTime"));
            // Only an explicit 0 closes the event; a missing value counts as 1.
            var isClosed = data.GetInt("openStages", 1) == 0;
            // Without "startTime" the computed start means nothing, so the key is checked to keep
            // a partial update from removing the current run.
            AdventureCollection.RemoveAll(known => known.Id == id && data.ContainsKey("startTime") && known.StartTime != start);
            if (AdventureCollection.Find(known => known.Id == id) is not { } adventure)
            {
                adventure = new AdventureData(id, proto, time) { StartTime = start, FinishTime = start + proto.Duration };

                // Put an event that is over at the end of the list, because windows show the first one.
                AdventureCollection.Insert(!isClosed && time.UtcNow < adventure.FinishTime ? 0 : AdventureCollection.Count, adventure);
            }

            adventure.IsClosed = isClosed;
            // The keys are the point thresholds already claimed. Without this entry the earlier
            // claims stay.
            if (data.ContainsKey("rewards"))
            {
                adventure.ClaimedRewards.Clear();
                adventure.ClaimedRewards.AddRange(data["rewards"].Content.Keys.Select(static points => points.ToInt()));
            }

            if (data.ContainsKey("stages"))
            {
                UpdateStages(adventure, data["stages"]);
            }

            adventure.UpdateState();
        }
    }

    /// <summary>
    /// Checks only the first event, which is why the order kept by UpdateAdventureCollection
    /// matters. An empty list gives false.
    /// </summary>
    public bool HasAdventureReward() => AdventureCollection is [var first, ..] && first.HasUnclaimedRewards(EventPoints.Value);

    public void UpdateLastBattlePassSeasonReward(Amf reward)
    {
        BattlePassLastSeasonsRewards.Clear();
        foreach (Amf data in reward)
        {
            // Amounts of 0 or less are left out. From 0, 50 and 120 the list keeps 50 and 120; 120
            // is offered first, and 50 after ClaimBattlePassReward.
            if (data.GetInt("money") is > 0 and var money)
            {
                BattlePassLastSeasonsRewards.Add(money);
            }
        }
    }

    public int GetLastBattlePassSeasonRewardValue() => BattlePassLastSeasonsRewards is [.., var last] ? last : 0;

    public void ClaimBattlePassReward()
    {
        if (BattlePassLastSeasonsRewards.Count > 0)
        {
            BattlePassLastSeasonsRewards.RemoveAt(BattlePassLastSeasonsRewards.Count - 1);
        }
    }

    public bool HasLastBattlePassSeasonReward() => GetLastBattlePassSeasonRewardValue() > 0;

    private void UpdateStages(AdventureData adventure, Amf stages)
    {
        foreach (var (key, goals) in stages.Content)
        {
            var id = key.ToInt();
            if (adventure.StageCollection.Find(known => known.Id == id) is not { } stage)
            {
                stage = new AdventureStageData(id);
                adventure.StageCollection.Add(stage);
            }

            foreach (var (goalKey, data) in goals.Content)
            {
                UpdateGoal(stage, goalKey.ToInt(), data);
            }
        }

        // The stages follow each other without a break, and the last one ends with the event.
        var time = adventure.StartTime;
        // Here time is the local running start, not the server clock of the same name. With a
        // start on day 0 and stages of 2 days, three stages get days 0–2, 2–4 and 4–6. List order
        // decides, so stages keep the order in which they were first received.
        foreach (var stage in adventure.StageCollection)
        {
            stage.StartTime = time;
            stage.FinishTime = time += adventure.Proto.StageDuration;
        }

        if (adventure.StageCollection is [.., var last])
        {
            last.FinishTime = adventure.FinishTime;
        }
    }

    private void UpdateGoal(AdventureStageData stage, int id, Amf data)
    {
        var value = data.GetInt("value");
        if (stage.GoalCollection.Find(known => known.Id == id) is not { } goal)
        {
            // A new goal is created only if the content knows its task.
            if (!Storage.AdventureTasks.ContainsKey(id))
            {
                return;
            }

            goal = new AdventureGoalData(id) { Value = value };
            stage.GoalCollection.Add(goal);
        }

        // Must run before Value is overwritten. Going from 3 to 5 gives a PrevValue of 3, and a
        // drop from 5 to 2 gives 2, so it never exceeds Value. A new goal starts with both equal
        // and shows no progress.
        goal.PrevValue = Math.Min(goal.Value, value);
        goal.Value = value;
        goal.Goal = data.GetInt("goal");
        goal.Stage = data.GetInt("stage");
        goal.Status = data.GetInt("status");
    }
}
