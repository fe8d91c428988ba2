using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Quests;

/// <summary>A player's challenges: one stage after the other, and in each one task after the other.</summary>
internal sealed class ChallengeBook(Player player, Storage storage)
{
    private readonly Amf _challenges = player.Map("challenges");

    /// <summary>Seconds after which nobody comes any more for the reward of a stage: then the player gets it unasked.</summary>
    private const int Patience = 60;

    public void Renew(DateTimeOffset now)
    {
        // One begins when the one before is complete. Players of earlier games may hold several.
        var isBeforeComplete = true;
        foreach (var (id, challenge) in storage.Challenges.OrderBy(static entry => entry.Key))
        {
            if (!_challenges.ContainsKey(Key(id)) && isBeforeComplete && player.Satisfies(challenge.Conditions.Data))
            {
                _challenges[Key(id)] = new Amf { ["stages"] = Amf.NewArray() };
            }

            for (var stage = 1; stage <= challenge.Stages.Count; stage++)
            {
                if (!_challenges.ContainsKey(Key(id)) || !_challenges[Key(id)]["stages"].ContainsKey(Key(stage)))
                {
                    break;
                }

                var entry = StageOf(_challenges[Key(id)], stage);
                if (!entry.GetBool("complete") && entry.GetDouble("takenAt") is > 0 and var taken
                    && now.ToUnixTimeSeconds() - taken > Patience && AreAllTaken(entry, challenge.Stages[stage - 1]))
                {
                    new RewardGiver(player, storage, now).Give(TakeStage(id, stage));
                }
            }

            isBeforeComplete = _challenges.ContainsKey(Key(id))
                && Enumerable.Range(1, challenge.Stages.Count).All(stage => StageOf(_challenges[Key(id)], stage).GetBool("complete"));
        }
    }

    /// <summary>Counts for the task whose turn it is.</summary>
    public void Count(IDeed deed)
    {
        foreach (var (key, entry) in _challenges.Content)
        {
            var stages = storage.Challenges.GetValueOrDefault(int.Parse(key, CultureInfo.InvariantCulture))?.Stages ?? [];
            var at = stages.FindIndex(stage => !StageOf(entry, stages.IndexOf(stage) + 1).GetBool("complete"));
            if (at < 0)
            {
                continue;
            }

            for (var i = 0; i < stages[at].Tasks.Count; i++)
            {
                var task = TaskOf(StageOf(entry, at + 1), i + 1);
                if (task.GetInt("status") == QuestBook.Open)
                {
                    Advance(task, stages[at].Tasks[i], deed);
                    break;
                }
            }
        }
    }

    /// <summary>Marks the task's reward as taken; the caller hands it out. Places count from 1.</summary>
    public Bonus TakeTask(int id, int stage, int task, DateTimeOffset now)
    {
        var record = Find(id, stage).Tasks.ElementAtOrDefault(task - 1) ?? throw new Refusal("NO_REWARD");
        var entry = TaskOf(StageOf(_challenges[Key(id)], stage), task);
        if (entry.GetInt("status") != QuestBook.RewardWaits)
        {
            throw new Refusal("NO_REWARD");
        }

        entry["status"] = QuestBook.Taken;
        StageOf(_challenges[Key(id)], stage)["takenAt"] = (double)now.ToUnixTimeSeconds();
        return record.Reward;
    }

    /// <summary>Ends the stage, whose tasks must all be taken.</summary>
    public Bonus TakeStage(int id, int stage)
    {
        var record = Find(id, stage);
        var entry = StageOf(_challenges[Key(id)], stage);
        if (entry.GetBool("complete") || !AreAllTaken(entry, record))
        {
            throw new Refusal("NO_REWARD");
        }

        entry["complete"] = 1;
        return record.Reward;
    }

    private static bool AreAllTaken(Amf stage, Challenge.Stage record) =>
        Enumerable.Range(1, record.Tasks.Count).All(task => TaskOf(stage, task).GetInt("status") == QuestBook.Taken);

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    private static void Advance(Amf entry, Challenge.Stage.Task task, IDeed deed)
    {
        if (task.TaskId is not { } definition)
        {
            return;
        }

        var goal = Math.Max(1, task.Goal);
        if (definition.IsTrigger)
        {
            // The target itself says how much it takes; for the stage that is once.
            var reached = deed.Advance(definition.Target, entry.GetInt("reached"));
            entry["reached"] = reached;
            entry["value"] = reached >= Targets.GoalOf(definition.Target) ? goal : 0;
        }
        else
        {
            entry["value"] = Math.Min(goal, deed.Advance(definition.Target, entry.GetInt("value")));
        }

        if (entry.GetInt("value") >= goal)
        {
            entry["status"] = QuestBook.RewardWaits;
        }
    }

    private static Amf StageOf(Amf challenge, int stage)
    {
        var stages = challenge["stages"];
        if (!stages.ContainsKey(Key(stage)))
        {
            stages[Key(stage)] = new Amf { ["complete"] = 0, ["tasks"] = Amf.NewArray() };
        }

        return stages[Key(stage)];
    }

    private static Amf TaskOf(Amf stage, int task)
    {
        var tasks = stage["tasks"];
        if (!tasks.ContainsKey(Key(task)))
        {
            tasks[Key(task)] = new Amf { ["status"] = QuestBook.Open, ["value"] = 0 };
        }

        return tasks[Key(task)];
    }

    private Challenge.Stage Find(int id, int stage) =>
        _challenges.ContainsKey(Key(id)) && storage.Challenges.GetValueOrDefault(id)?.Stages.ElementAtOrDefault(stage - 1) is { } found
            ? found
            : throw new Refusal("NO_REWARD");
}
