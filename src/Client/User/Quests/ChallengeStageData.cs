using Kesh.Content.Economy;

namespace Kesh.Client.User.Quests;

/// <summary>
/// The player's progress in one stage of a challenge. Its tasks become available one after the other.
/// </summary>
public sealed class ChallengeStageData(int id, Challenge.Stage proto)
{
    /// <summary>Index of the stage in the challenge, from 0.</summary>
    public int Id { get; } = id;

    public Challenge.Stage Proto { get; } = proto;

    public List<ChallengeTaskData> TaskCollection { get; } = [];

    public required ChallengeData ChallengeData { get; init; }

    public ChallengeStageData? PrevStage { get; init; }

    public bool IsCompleted { get; set; }

    /// <summary>1 if the current task counts as new; otherwise 0.</summary>
    public int GetNewTasksNum() => TaskCollection.Exists(static task => task is { IsOpen: true, IsMarkedAsViewed: false }) ? 1 : 0;

    public int GetCompletedTasksNum() => TaskCollection.Count(static task => task.IsCompleted);

    public int GetFinishedTasksNum() => TaskCollection.Count(static task => task.IsFinished);

    public int GetCompletedOrFinishedTasksNum() => TaskCollection.Count(static task => task.IsCompletedOrFinished);

    public int GetAvailableOrCompletedTasksNum() => TaskCollection.Count(static task => !task.IsFinished);

    public bool IsAllTasksFinished() => TaskCollection.TrueForAll(static task => task.IsFinished);

    /// <summary>The tasks that aren't finished.</summary>
    public List<ChallengeTaskData> GetTaskList() => TaskCollection.FindAll(static task => !task.IsFinished);

    /// <summary>
    /// The task that the player can work on now; null if there is none or if the previous stage isn't finished.
    /// </summary>
    public ChallengeTaskData? GetCurrentTask() =>
        PrevStage is null || PrevStage.IsAllTasksFinished() ? TaskCollection.Find(static task => task.IsOpen) : null;
}
