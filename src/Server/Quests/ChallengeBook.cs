using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Quests;

/// <summary>A player's challenges. Their stages, and the tasks of each stage, come one after another.</summary>
internal sealed class ChallengeBook(Player player, Storage storage)
{
    /// <summary>
    /// Key for the time at which all tasks of a stage were first found to be taken, in Unix seconds. Tasks that authors
    /// add later count as taken, too.
    /// </summary>
    internal const string FinishedAt = "finishedAt";

    private readonly Amf _challenges = player.Map("challenges");

    /// <summary>
    /// Time after which a complete stage's reward is given automatically, in seconds. The game normally takes it
    /// sooner.
    /// </summary>
    private const int Patience = 60;

    /// <summary>
    /// Starts the challenges and stages whose turn it is. Also gives the rewards of complete stages that the game
    /// hasn't taken in time.
    /// </summary>
    public void Renew(DateTimeOffset now)
    {
        // A challenge can't start before the previous one is complete. Players from earlier versions may have several
        // challenges at once.
        var (isBeforeComplete, forgotten) = (true, new List<Bonus>());
        foreach (var (id, challenge) in storage.Challenges.OrderBy(static entry => entry.Key))
        {
            if (!_challenges.ContainsKey(Key(id)) && isBeforeComplete && player.Satisfies(challenge.Conditions.Data, now))
            {
                _challenges[Key(id)] = new Amf { ["stages"] = Amf.NewArray() };
            }

            isBeforeComplete = _challenges.ContainsKey(Key(id)) && GoOn(id, challenge, now, forgotten);
        }

        // Give these rewards last, because opening a chest from one stage may count for the next stage.
        forgotten.ForEach(new RewardGiver(player, storage, now).Give);
        foreach (var (entry, task) in FindOpenTasks())
        {
            CompleteIfDue(entry, task);
        }
    }

    /// <summary>Counts a deed for the current task of each challenge.</summary>
    public void Count(IDeed deed)
    {
        foreach (var (entry, task) in FindOpenTasks())
        {
            Advance(entry, task, deed);
        }
    }

    /// <summary>
    /// Marks the task's reward as taken. The caller has to give it. Stages and tasks are counted from 1.
    /// </summary>
    public Bonus TakeTask(int id, int stage, int task)
    {
        var (record, entry) = Find(id, stage);
        if (record.Tasks.ElementAtOrDefault(task - 1) is not { } taken || TaskOf(entry, task) is not { } told
            || told.GetInt("status") != QuestBook.RewardWaits)
        {
            throw new Refusal("NO_REWARD");
        }

        told["status"] = QuestBook.Taken;
        return taken.Reward;
    }

    /// <summary>
    /// Completes the stage and returns its reward, which the caller has to give. All rewards of its tasks must have
    /// been taken.
    /// </summary>
    public Bonus TakeStage(int id, int stage)
    {
        var (record, entry) = Find(id, stage);
        if (entry.GetBool("complete") || !AreAllTaken(entry, record))
        {
            throw new Refusal("NO_REWARD");
        }

        entry["complete"] = 1;
        return record.Reward;
    }

    private static bool AreAllTaken(Amf stage, Challenge.Stage record) =>
        Enumerable.Range(1, record.Tasks.Count).All(task => TaskOf(stage, task)?.GetInt("status") == QuestBook.Taken);

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>Returns the current task of each challenge if it isn't complete yet.</summary>
    private IEnumerable<(Amf Entry, Challenge.Stage.Task Task)> FindOpenTasks()
    {
        foreach (var (key, entry) in _challenges.Content)
        {
            var stages = storage.Challenges.GetValueOrDefault(int.Parse(key, CultureInfo.InvariantCulture))?.Stages ?? [];
            var at = Enumerable.Range(0, stages.Count).FirstOrDefault(i => StageOf(entry, i + 1)?.GetBool("complete") != true, -1);
            if (at < 0 || StageOf(entry, at + 1) is not { } stage)
            {
                continue;
            }

            for (var i = 0; i < stages[at].Tasks.Count; i++)
            {
                if (TaskOf(stage, i + 1) is { } task && task.GetInt("status") == QuestBook.Open)
                {
                    yield return (task, stages[at].Tasks[i]);
                    break;
                }
            }
        }
    }

    private void Advance(Amf entry, Challenge.Stage.Task task, IDeed deed)
    {
        if (task.TaskId is not { } definition)
        {
            return;
        }

        var goal = Math.Max(1, task.Goal);
        if (definition.IsTrigger)
        {
            // The value of this task jumps from 0 to the goal when the target is reached. So save the progress towards
            // the target separately.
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

        CompleteIfDue(entry, task);
    }

    /// <summary>
    /// Completes a task that asks for more than half of the upgrades that the player can still make. Otherwise the next
    /// tasks would have to wait for months, or forever. Also completes a task whose goal authors have lowered to what
    /// the player has already done.
    /// </summary>
    private void CompleteIfDue(Amf entry, Challenge.Stage.Task task)
    {
        var (goal, done) = (Math.Max(1, task.Goal), entry.GetInt("value"));
        if (task.TaskId is { IsTrigger: false } definition && entry.GetInt("status") == QuestBook.Open
            && (done >= goal || !Targets.CanAdvance(definition.Target, goal - done, player, divisor: 2)))
        {
            (entry["value"], entry["status"]) = (goal, QuestBook.RewardWaits);
        }
    }

    /// <summary>Returns null if the stage hasn't started.</summary>
    private static Amf? StageOf(Amf challenge, int stage) => challenge["stages"].Content.GetValueOrDefault(Key(stage));

    private static Amf? TaskOf(Amf stage, int task) => stage["tasks"].Content.GetValueOrDefault(Key(task));

    /// <returns>Whether all stages are complete.</returns>
    private bool GoOn(int id, Challenge challenge, DateTimeOffset now, List<Bonus> forgotten)
    {
        for (var stage = 1; stage <= challenge.Stages.Count; stage++)
        {
            var record = challenge.Stages[stage - 1];
            var entry = Begin(_challenges[Key(id)]["stages"], stage, record);
            if (!entry.GetBool("complete") && AreAllTaken(entry, record))
            {
                if (!entry.ContainsKey(FinishedAt))
                {
                    entry[FinishedAt] = (double)now.ToUnixTimeSeconds();
                }
                else if (now.ToUnixTimeSeconds() - entry.GetDouble(FinishedAt) > Patience)
                {
                    forgotten.Add(TakeStage(id, stage));
                }
            }

            if (!entry.GetBool("complete"))
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>
    /// Adds the stage and all its tasks to the state. If they were added only with the first progress, the result of a
    /// battle wouldn't show that progress.
    /// </summary>
    /// <remarks>
    /// If the player has already finished the stage, new tasks count as taken. The game doesn't show them, and wouldn't
    /// open the next stage while one of them is unfinished.
    /// </remarks>
    private static Amf Begin(Amf stages, int stage, Challenge.Stage record)
    {
        if (!stages.ContainsKey(Key(stage)))
        {
            stages[Key(stage)] = new Amf { ["complete"] = 0, ["tasks"] = Amf.NewArray() };
        }

        var entry = stages[Key(stage)];
        var isFinished = entry.GetBool("complete") || entry.ContainsKey(FinishedAt);
        for (var task = 1; task <= record.Tasks.Count; task++)
        {
            var status = TaskOf(entry, task)?.GetInt("status");
            if (isFinished && status != QuestBook.Taken)
            {
                entry["tasks"][Key(task)] = new Amf { ["status"] = QuestBook.Taken, ["value"] = Math.Max(1, record.Tasks[task - 1].Goal) };
            }
            else if (status == null)
            {
                entry["tasks"][Key(task)] = new Amf { ["status"] = QuestBook.Open, ["value"] = 0 };
            }
        }

        return entry;
    }

    private (Challenge.Stage Record, Amf Entry) Find(int id, int stage) =>
        storage.Challenges.GetValueOrDefault(id)?.Stages.ElementAtOrDefault(stage - 1) is { } record
            && _challenges.ContainsKey(Key(id)) && StageOf(_challenges[Key(id)], stage) is { } entry
            ? (record, entry)
            : throw new Refusal("NO_REWARD");
}
