using Kesh.Content.Economy;

namespace Kesh.Client.User.Quests;

/// <summary>The player's progress in one task of a challenge.</summary>
public sealed class ChallengeTaskData : IQuestInfo
{
    public ChallengeTaskData(int id, Challenge.Stage.Task proto)
    {
        (Id, Proto) = (id, proto);
        Goal = proto.TaskId is { IsTrigger: true } ? 1 : Math.Max(1, proto.Goal);
    }

    /// <summary>Index of the task in its stage, from 0.</summary>
    public int Id { get; }

    public int Goal { get; }

    public int Value { get; set; }

    /// <summary>The task's status as a number, such as <see cref="QuestInfo.Available"/>.</summary>
    public int Status { get; set; }

    /// <summary>Whether the server has sent the progress of the task's stage.</summary>
    public bool IsInitialized { get; set; }

    public int PrevValue { get; set; }

    public ChallengeTaskData? PrevTask { get; init; }

    /// <summary>Whether the task no longer counts as new.</summary>
    public bool IsMarkedAsViewed { get; set; }

    /// <summary>Whether a window has shown the task while the player could work on it.</summary>
    public bool IsViewed { get; set; }

    public required ChallengeStageData Stage { get; init; }

    public Challenge.Stage.Task Proto { get; }

    public bool IsCompleted => Status == QuestInfo.Complete;

    public bool IsFinished => Status == QuestInfo.Finished;

    public bool IsCompletedOrFinished => IsCompleted || IsFinished;

    public string? Title => Proto.Title;

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    /// <summary>Whether this is the next task to do in its stage. The previous stage may still be unfinished.</summary>
    internal bool IsOpen => !IsCompletedOrFinished && PrevTask is null or { IsCompletedOrFinished: true };

    public int VisualPriorityProgress() => Status switch
    {
        QuestInfo.Available => 101 - (int)(Progress * 100f),
        QuestInfo.Finished => 102,
        _ => 0,
    };
}
