using Kesh.Content.Economy;

namespace Kesh.Client.User.Quests;

/// <summary>How far the player is with one task of a stage.</summary>
public sealed class ChallengeTaskData : IQuestInfo
{
    public ChallengeTaskData(int id, Challenge.Stage.Task proto)
    {
        (Id, Proto) = (id, proto);
        Goal = proto.TaskId is { IsTrigger: true } ? 1 : Math.Max(1, proto.Goal);
    }

    /// <summary>The place in the stage, from 0.</summary>
    public int Id { get; }

    public int Goal { get; }

    public int Value { get; set; }

    /// <summary>One of the numbers in <see cref="QuestInfo"/>.</summary>
    public int Status { get; set; }

    /// <summary>The server has told of it.</summary>
    public bool IsInitialized { get; set; }

    public int PrevValue { get; set; }

    public ChallengeTaskData? PrevTask { get; init; }

    /// <summary>The player has seen it; kept on the device.</summary>
    public bool IsMarkedAsViewed { get; set; }

    /// <summary>A screen has shown it since the start.</summary>
    public bool IsViewed { get; set; }

    public required ChallengeStageData Stage { get; init; }

    public Challenge.Stage.Task Proto { get; }

    public bool IsCompleted => Status == QuestInfo.Complete;

    public bool IsFinished => Status == QuestInfo.Finished;

    public bool IsCompletedOrFinished => IsCompleted || IsFinished;

    public string? Title => Proto.Title;

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    /// <summary>It is its turn.</summary>
    internal bool IsOpen => !IsCompletedOrFinished && PrevTask is null or { IsCompletedOrFinished: true };

    public int VisualPriorityProgress() => Status switch
    {
        QuestInfo.Available => 101 - (int)(Progress * 100f),
        QuestInfo.Finished => 102,
        _ => 0,
    };
}
