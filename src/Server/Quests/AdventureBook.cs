using System.Globalization;
using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Quests;

/// <summary>
/// A player's adventures: events with a limited time, whose stages open one after another. After an event, at least its
/// own duration passes before it comes back. Only one event runs at a time, because all use the same points.
/// </summary>
internal sealed class AdventureBook(Player player, Storage storage)
{
    private const string OpenStages = "openStages";

    /// <summary>
    /// Key that marks an event after which another one has begun. The player's points belong to the later event, so the
    /// earlier one stays over even if authors make it longer.
    /// </summary>
    private const string IsFollowed = "isFollowed";

    /// <summary>
    /// Key for the rewards for which the player has enough points but which they haven't taken, by points. They are
    /// only needed if authors end the event by changing the content.
    /// </summary>
    private const string Earned = "earned";

    /// <summary>
    /// Key for a task's total progress. It counts for all levels, so it can exceed the current level's goal.
    /// </summary>
    private const string Done = "done";

    private readonly Amf _adventures = player.Map("adventures");

    public void Renew(DateTimeOffset now)
    {
        foreach (var adventure in storage.Adventures.Values)
        {
            if (_adventures.ContainsKey(Key(adventure.Id)) && _adventures[Key(adventure.Id)].GetInt(OpenStages) > 0 && !IsRunning(adventure, now))
            {
                SendLeftovers(adventure, now);
            }
        }

        // Events take turns, so start with the event that ran longest ago.
        foreach (var adventure in storage.Adventures.Values.OrderBy(adventure => StartOf(adventure.Id)).ToList())
        {
            if (CanStart(adventure, now))
            {
                Start(adventure, now);
            }

            if (_adventures.ContainsKey(Key(adventure.Id)))
            {
                var entry = _adventures[Key(adventure.Id)];
                var open = IsRunning(adventure, now) ? (int)(Passed(adventure.Id, now) / adventure.StageDuration) + 1 : 0;
                if (entry.GetInt(OpenStages) != open)
                {
                    entry[OpenStages] = open;
                }

                if (open > 0)
                {
                    NoteEarned(adventure, entry, now);
                }
            }
        }
    }

    /// <summary>
    /// Ends events that are running for the player but no longer in the content. Sends what the player has earned.
    /// </summary>
    public void EndOutdated(DateTimeOffset now)
    {
        foreach (var (key, entry) in _adventures.Content.ToList())
        {
            if (entry.GetInt(OpenStages) == 0 || storage.Adventures.ContainsKey(int.Parse(key, CultureInfo.InvariantCulture)))
            {
                continue;
            }

            // The points of an event are of no use after it.
            var rewards = TakeFinishedTasks(int.Parse(key, CultureInfo.InvariantCulture));
            rewards.RemoveAll(reward => reward.Data is Bonus.BonusMoney { MoneyType: var currency }
                && (currency == null || storage.Adventures.Values.Any(other => other.MoneyType == currency)));
            var earned = entry.ContainsKey(Earned) ? entry[Earned].Content.ToList() : [];
            foreach (var (points, _) in earned)
            {
                entry["rewards"][points] = 1;
            }

            entry.Unset(Earned);
            entry[OpenStages] = 0;
            if (rewards.Count + earned.Count > 0)
            {
                new Mailbox(player, storage).Send(Letters.EventIsOver, now, giver =>
                {
                    rewards.ForEach(giver.Give);
                    earned.ForEach(reward => giver.GiveDrawn(reward.Value));
                });
            }
        }
    }

    public void Count(IDeed deed)
    {
        foreach (var (_, adventure) in _adventures.Content)
        {
            foreach (var (_, goals) in adventure["stages"].Content.Take(adventure.GetInt(OpenStages)))
            {
                foreach (var (key, goal) in goals.Content)
                {
                    if (goal.GetInt("status") != QuestBook.Taken && LevelOf(key, goal) is { } level)
                    {
                        Advance(key, goal, deed, level.Target);
                    }
                }
            }
        }
    }

    /// <summary>
    /// Takes the reward of the task's current level and starts the next level. The caller has to give the reward.
    /// </summary>
    public List<Bonus> TakeTask(int id, int stage, int taskId)
    {
        var stages = Find(id)["stages"];
        var goals = stages.ContainsKey(Key(stage)) ? stages[Key(stage)] : Amf.NewArray();
        if (!goals.ContainsKey(Key(taskId)) || goals[Key(taskId)].GetInt("status") != QuestBook.RewardWaits
            || LevelOf(Key(taskId), goals[Key(taskId)]) is not { } level)
        {
            throw new Refusal("NO_REWARD");
        }

        var goal = goals[Key(taskId)];
        goal["stage"] = goal.GetInt("stage") + 1;
        if (LevelOf(Key(taskId), goal) is { } next)
        {
            goal["status"] = QuestBook.Open;
            goal["goal"] = Targets.GoalOf(next.Target);
            Update(goal, DoneFor(goal));
        }
        else
        {
            goal["stage"] = goal.GetInt("stage") - 1;
            goal["status"] = QuestBook.Taken;
        }

        return level.Reward;
    }

    /// <summary>Marks the reward for a number of points as taken. The caller has to give it.</summary>
    public Bonus TakeForPoints(int id, int points)
    {
        var (entry, adventure) = (Find(id), storage.Adventures[id]);
        var reward = adventure.Progress.Find(step => step.Points == points);
        if (reward == null || entry["rewards"].ContainsKey(Key(points)) || player.GetMoney(adventure.MoneyType?.Code ?? 0) < points)
        {
            throw new Refusal("NO_REWARD");
        }

        entry["rewards"][Key(points)] = 1;
        if (entry.ContainsKey(Earned))
        {
            entry[Earned].Unset(Key(points));
        }

        return reward.Reward;
    }

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    private static int DoneFor(Amf goal) => goal.GetInt(Done, goal.GetInt("value"));

    private static void Update(Amf goal, int done)
    {
        goal[Done] = done;
        goal["value"] = Math.Min(goal.GetInt("goal"), done);
        if (done >= goal.GetInt("goal"))
        {
            goal["status"] = QuestBook.RewardWaits;
        }
    }

    private void Advance(string key, Amf goal, IDeed deed, TargetQuests target)
    {
        var goals = (FindTask(key)?.Stages ?? []).ConvertAll(static level => Targets.GoalOf(level.Target));
        var before = DoneFor(goal);
        var done = Math.Min(goals.DefaultIfEmpty().Max(), deed.Advance(target, before));
        if (goal.GetInt("status") == QuestBook.RewardWaits)
        {
            // A defeat may have ended a series of victories. A level that was complete before that stays complete.
            done = Math.Max(done, goals.Where(level => level <= before).DefaultIfEmpty().Max());
        }
        else if (!Targets.CanAdvance(target, goal.GetInt("goal") - done, player, divisor: 5))
        {
            // The player can't make that many upgrades before the event ends, so the level counts as complete.
            done = goal.GetInt("goal");
        }

        if (done != before)
        {
            Update(goal, done);
        }
    }

    private void NoteEarned(Adventures adventure, Amf entry, DateTimeOffset now)
    {
        var points = player.GetMoney(adventure.MoneyType?.Code ?? 0);
        foreach (var step in adventure.Progress)
        {
            var key = Key(step.Points);
            if (step.Points > points || entry["rewards"].ContainsKey(key) || (entry.ContainsKey(Earned) && entry[Earned].ContainsKey(key)))
            {
                continue;
            }

            if (!entry.ContainsKey(Earned))
            {
                entry[Earned] = Amf.NewArray();
            }

            entry[Earned][key] = RewardGiver.DrawLetter(player.State, storage, now, giver => giver.Give(step.Reward));
        }
    }

    /// <summary>Takes the rewards of all levels that the player has finished. The caller has to give them.</summary>
    private List<Bonus> TakeFinishedTasks(int id)
    {
        var rewards = new List<Bonus>();
        var entry = _adventures[Key(id)];
        foreach (var (stage, goals) in entry["stages"].Content.Take(entry.GetInt(OpenStages)).ToList())
        {
            foreach (var (task, goal) in goals.Content.ToList())
            {
                while (goal.GetInt("status") == QuestBook.RewardWaits && LevelOf(task, goal) != null)
                {
                    rewards.AddRange(TakeTask(id, int.Parse(stage, CultureInfo.InvariantCulture), int.Parse(task, CultureInfo.InvariantCulture)));
                }
            }
        }

        return rewards;
    }

    /// <summary>Called when an event is over. Sends the rewards that the player has earned but not taken.</summary>
    private void SendLeftovers(Adventures adventure, DateTimeOffset now)
    {
        var entry = _adventures[Key(adventure.Id)];
        var rewards = TakeFinishedTasks(adventure.Id);

        // The player can't use the event's points any more, so they get all rewards for which they have enough points.
        if (adventure.MoneyType is { } currency)
        {
            var points = rewards.Select(static reward => reward.Data).OfType<Bonus.BonusMoney>()
                .Where(money => money.MoneyType == currency).Sum(static money => money.Money);
            player.SetMoney(currency.Code, player.GetMoney(currency.Code) + points);
            rewards.RemoveAll(reward => reward.Data is Bonus.BonusMoney money && money.MoneyType == currency);
            rewards.AddRange(adventure.Progress
                .Where(step => step.Points <= player.GetMoney(currency.Code) && !entry["rewards"].ContainsKey(Key(step.Points)))
                .Select(step => TakeForPoints(adventure.Id, step.Points)));
        }

        if (rewards.Count > 0)
        {
            new Mailbox(player, storage).Send(Letters.EventIsOver, now, giver => rewards.ForEach(giver.Give));
        }
    }

    private Amf Find(int id) => _adventures.ContainsKey(Key(id)) && _adventures[Key(id)].GetInt(OpenStages) > 0
        ? _adventures[Key(id)]
        : throw new Refusal("NO_REWARD");

    private bool CanStart(Adventures adventure, DateTimeOffset now) =>
        adventure.Duration > TimeSpan.Zero && adventure.StageDuration > TimeSpan.Zero
        && (!_adventures.ContainsKey(Key(adventure.Id)) || Passed(adventure.Id, now) >= adventure.Duration * 2)
        && !storage.Adventures.Values.Any(other => IsRunning(other, now))
        && player.Satisfies(adventure.Conditions.Data, now);

    private bool IsRunning(Adventures adventure, DateTimeOffset now) =>
        _adventures.ContainsKey(Key(adventure.Id)) && Passed(adventure.Id, now) < adventure.Duration
        && !_adventures[Key(adventure.Id)].ContainsKey(IsFollowed);

    private double StartOf(int id) => _adventures.ContainsKey(Key(id)) ? _adventures[Key(id)].GetDouble("startTime") : 0;

    private TimeSpan Passed(int id, DateTimeOffset now) =>
        TimeSpan.FromSeconds(now.ToUnixTimeSeconds() - StartOf(id));

    private AdventureTasks? FindTask(string key) => storage.AdventureTasks.GetValueOrDefault(int.Parse(key, CultureInfo.InvariantCulture));

    private AdventureTasks.StageStruct? LevelOf(string taskKey, Amf goal) =>
        FindTask(taskKey)?.Stages.ElementAtOrDefault(goal.GetInt("stage") - 1);

    private void Start(Adventures adventure, DateTimeOffset now)
    {
        if (adventure.MoneyType is { } points)
        {
            player.SetMoney(points.Code, 0);
        }

        var stages = Amf.NewArray();
        foreach (var stage in adventure.Stages)
        {
            var goals = Amf.NewArray();
            foreach (var taskId in stage.Tasks)
            {
                if (storage.AdventureTasks.GetValueOrDefault(taskId) is { Stages: [var first, ..] } && first.Target.Data != null)
                {
                    goals[Key(taskId)] = new Amf
                    {
                        ["value"] = 0, ["goal"] = Targets.GoalOf(first.Target), ["stage"] = 1, ["status"] = QuestBook.Open,
                    };
                }
            }

            stages[Key(stage.Num)] = goals;
        }

        foreach (var earlier in _adventures.Content.Values)
        {
            earlier[IsFollowed] = 1;
        }

        _adventures[Key(adventure.Id)] = new Amf
        {
            ["startTime"] = (double)now.ToUnixTimeSeconds(), [OpenStages] = 1, ["rewards"] = Amf.NewArray(), ["stages"] = stages,
        };
    }
}
