using System.Globalization;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;

namespace Kesh.Client.User.Quests;

/// <summary>
/// The player's challenges. They are created from the content, and the server sends the progress. The first challenge
/// in the list is the current one.
/// </summary>
public sealed class ChallengeCollectionData
{
    private UserInfo? _userInfo;

    /// <summary>
    /// Whether the quests window must not update the challenge's tasks, because the player is taking the reward of a
    /// stage.
    /// </summary>
    public bool IgnoreUpdate { get; set; }

    public List<ChallengeData> ChallengeCollection { get; } = [];

    /// <summary>Whether all challenges are complete, including those that begin only in higher leagues.</summary>
    public bool IsCompleted => ChallengeCollection.TrueForAll(static challenge => challenge.IsCompleted());

    private ChallengeStageData? CurrentStage => ChallengeCollection.Count > 0 ? ChallengeCollection[0].CurrentStage : null;

    public void Init(Storage storage, UserInfo userInfo)
    {
        _userInfo = userInfo;
        ChallengeCollection.Clear();
        if (storage.Challenges.Count == 0)
        {
            return;
        }

        foreach (var (id, proto) in storage.Challenges)
        {
            var challenge = new ChallengeData(id, proto) { ChallengeCollectionData = this };
            foreach (var stageProto in proto.Stages)
            {
                var stages = challenge.StageCollection;
                var stage = new ChallengeStageData(stages.Count, stageProto)
                {
                    ChallengeData = challenge, PrevStage = stages.Count > 0 ? stages[^1] : null,
                };
                foreach (var task in stageProto.Tasks)
                {
                    var tasks = stage.TaskCollection;
                    tasks.Add(new ChallengeTaskData(tasks.Count, task)
                    {
                        Stage = stage,
                        PrevTask = tasks.Count > 0 ? tasks[^1] : null,
                        IsMarkedAsViewed = userInfo.IsQuestViewed(task.TaskId?.Id ?? 0),
                    });
                }

                stages.Add(stage);
            }

            ChallengeCollection.Add(challenge);
        }

        Streams.Raise(SyncEvent.ChallengeUpdated);
    }

    /// <summary>Applies the progress that the server sent. The server counts stages and tasks from 1.</summary>
    public void UpdateChallengeCollection(Amf obj, bool doDispatch)
    {
        foreach (var (key, value) in obj.Content)
        {
            var challenge = int.TryParse(key, CultureInfo.InvariantCulture, out var id)
                ? ChallengeCollection.Find(known => known.Id == id)
                : null;
            if (challenge != null && value.ContainsKey("stages"))
            {
                challenge.HasBegun = true;
                UpdateStages(challenge, value["stages"]);
            }
        }

        PutCurrentInFront();
        UpdateCurrentStage();
        if (doDispatch)
        {
            Streams.Raise(SyncEvent.ChallengeUpdated);
        }
    }

    public void UpdateCurrentStage()
    {
        if (ChallengeCollection.Count > 0)
        {
            ChallengeCollection[0].UpdateCurrentStage();
        }
    }

    public int GetNewTasksNum() => CurrentStage?.GetNewTasksNum() ?? 0;

    public int GetCompletedTasksNum() => CurrentStage?.GetCompletedTasksNum() ?? 0;

    /// <summary>
    /// Adds the current stage's tasks that progressed in the latest battle to the given list, except those that the
    /// content hides from a battle's result.
    /// </summary>
    public List<IQuestInfo> GetProgressedTasks(List<IQuestInfo> result)
    {
        result.AddRange((CurrentStage?.TaskCollection ?? []).Where(static task =>
            !task.IsFinished && task.Proto.TaskId is not { DontShowInFightResult: true }
            && task.PrevValue < task.Value && task.Value <= task.Goal));
        return result;
    }

    /// <summary>Called when a battle begins, so that the battle's result shows only the progress since then.</summary>
    public void ResetProgressedTaskData() => CurrentStage?.TaskCollection.ForEach(static task => task.PrevValue = task.Value);

    public void MarkCurrentTaskAsViewed()
    {
        if (CurrentStage?.GetCurrentTask() is { } task && MarkTaskAsViewed(task))
        {
            Streams.Raise(UiEvent.QuestsNotificationUpdated);
        }
    }

    /// <summary>Marks a task as seen if a window has shown it. Returns false if the task stays as it was.</summary>
    public bool MarkTaskAsViewed(ChallengeTaskData task)
    {
        if (!task.IsViewed || task.IsMarkedAsViewed)
        {
            return false;
        }

        task.IsMarkedAsViewed = true;
        _userInfo?.MarkQuestAsViewed(task.Proto.TaskId?.Id ?? 0, allowSave: true);
        return true;
    }

    public void Reset() => ChallengeCollection.Clear();

    /// <summary>
    /// Moves the current challenge to the front. The current challenge is the first one that has begun and isn't
    /// complete. If all that have begun are complete, it is the last of them.
    /// </summary>
    private void PutCurrentInFront()
    {
        var current = ChallengeCollection.Where(static challenge => challenge.HasBegun).OrderBy(static challenge => challenge.IsCompleted())
            .ThenBy(static challenge => challenge.IsCompleted() ? -challenge.Id : challenge.Id).FirstOrDefault();
        if (current != null && current != ChallengeCollection[0])
        {
            ChallengeCollection.Remove(current);
            ChallengeCollection.Insert(0, current);
        }
    }

    private static void UpdateStages(ChallengeData challenge, Amf stages)
    {
        foreach (var (key, value) in stages.Content)
        {
            if (!int.TryParse(key, CultureInfo.InvariantCulture, out var number)
                || challenge.StageCollection.Find(stage => stage.Id == number - 1) is not { } stage)
            {
                continue;
            }

            stage.IsCompleted = value.GetBool("complete");
            var tasks = value.ContainsKey("tasks") ? value["tasks"].Content : Amf.EmptyDictionary;
            foreach (var task in stage.TaskCollection)
            {
                if (tasks.TryGetValue((task.Id + 1).ToString(CultureInfo.InvariantCulture), out var told))
                {
                    task.Status = told.GetInt("status");
                    var count = told.GetInt("value");
                    task.Value = task.Proto.TaskId is { IsTrigger: true }
                        ? (count >= task.Proto.Goal ? 1 : 0)
                        : Math.Min(count, task.Goal);
                }

                // The first progress that the server sends may have been made before the game started. Don't show it in
                // the result of a battle.
                if (!task.IsInitialized)
                {
                    task.IsInitialized = true;
                    task.PrevValue = task.Value;
                }
            }
        }
    }
}
