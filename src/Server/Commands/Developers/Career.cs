/*
 * Works directly on the challenge's progress in the player's state, creating missing entries on
 * the way. CompleteTask and CompleteStage act on the first stage that isn't marked complete, and
 * leave its tasks waiting for their rewards. They don't mark the stage itself, so a repeated call
 * finds the same stage until something else marks it. SkipTo rewrites all stages, and is the only
 * method here that sets their mark.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Game;
using Kesh.Server.Quests;

namespace Kesh.Server.Commands.Developers;

/// <summary>
/// The first challenge, whose tasks developers can complete without doing them. The player's state counts stages and
/// tasks from 1.
/// </summary>
internal sealed class Career(Amf state, Storage storage)
{
    private readonly Challenge _challenge = storage.Challenges.Values.FirstOrDefault() ?? throw new Refusal("NO_CAREER");

    /// <summary>Completes the first open task of the current stage.</summary>
    public void CompleteTask()
    {
        var (stage, tasks) = GetCurrent();
        // Gives -1 when every task of the stage has reached RewardWaits, and then nothing changes.
        var at = stage.Tasks.FindIndex(task => StatusOf(tasks, stage.Tasks.IndexOf(task)) < QuestBook.RewardWaits);
        if (at >= 0)
        {
            SetTask(tasks, stage, at, QuestBook.RewardWaits);
        }
    }

    public void CompleteStage()
    {
        var (stage, tasks) = GetCurrent();
        for (var i = 0; i < stage.Tasks.Count; i++)
        {
            // Tasks that have already reached this status keep their entries.
            if (StatusOf(tasks, i) < QuestBook.RewardWaits)
            {
                SetTask(tasks, stage, i, QuestBook.RewardWaits);
            }
        }
    }

    /// <param name="index">
    /// Index of the stage to start with, from 0. If it equals the number of stages, the whole challenge is completed.
    /// </param>
    public void SkipTo(int index)
    {
        if (index < 0 || index > _challenge.Stages.Count)
        {
            throw new Refusal("WRONG_STAGE");
        }

        // Later stages are reset too, so this can also go backwards. With index 2 of 5, stages "1"
        // and "2" become complete with their tasks taken, and "3" to "5" open with value 0. Index
        // 0 reopens everything.
        for (var i = 0; i < _challenge.Stages.Count; i++)
        {
            var stage = GetStage(i);
            stage["complete"] = Amf.Parse(i < index);
            stage.Unset(ChallengeBook.FinishedAt);
            for (var task = 0; task < _challenge.Stages[i].Tasks.Count; task++)
            {
                SetTask(stage["tasks"], _challenge.Stages[i], task, i < index ? QuestBook.Taken : QuestBook.Open);
            }
        }
    }

    /// <summary>
    /// A task without an entry counts as open.
    /// </summary>
    private static int StatusOf(Amf tasks, int index) =>
        tasks.ContainsKey($"{index + 1}") ? tasks[$"{index + 1}"].GetInt("status") : QuestBook.Open;

    /// <summary>
    /// Replaces the whole entry. A task that isn't open gets its goal as value, but at least 1: a
    /// goal of 5 gives 5, a goal of 0 gives 1.
    /// </summary>
    private static void SetTask(Amf tasks, Challenge.Stage stage, int index, int status) => tasks[$"{index + 1}"] = new Amf
    {
        ["status"] = status, ["value"] = status == QuestBook.Open ? 0 : Math.Max(1, stage.Tasks[index].Goal),
    };

    /// <summary>
    /// Refuses when all stages are complete, as after SkipTo with the number of stages.
    /// </summary>
    private (Challenge.Stage Stage, Amf Tasks) GetCurrent()
    {
        for (var i = 0; i < _challenge.Stages.Count; i++)
        {
            var stage = GetStage(i);
            if (!stage.GetBool("complete"))
            {
                return (_challenge.Stages[i], stage["tasks"]);
            }
        }

        throw new Refusal("CAREER_IS_OVER");
    }

    /// <summary>
    /// Even a mere lookup adds missing maps to the state, so callers can use "tasks" without
    /// checking for it.
    /// </summary>
    private Amf GetStage(int index)
    {
        var stages = Get(Get(Get(state, "challenges"), $"{_challenge.Id}"), "stages");
        var stage = Get(stages, $"{index + 1}");
        Get(stage, "tasks");
        return stage;

        static Amf Get(Amf map, string key)
        {
            if (!map.ContainsKey(key))
            {
                map[key] = Amf.NewArray();
            }

            return map[key];
        }
    }
}
