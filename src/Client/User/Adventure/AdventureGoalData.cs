using Kesh.Client.User.Quests;

namespace Kesh.Client.User.Adventure;

/// <summary>How far the player is with a task of an adventure.</summary>
public sealed class AdventureGoalData(int id) : IQuestInfo
{
    public int Id { get; } = id;

    public int Goal { get; set; }

    public int Value { get; set; }

    public int PrevValue { get; set; }

    /// <summary>The server's number of the task's own stage.</summary>
    public int Stage { get; set; }

    /// <summary>One of the numbers in <see cref="QuestInfo"/>.</summary>
    public int Status { get; set; }

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    public int VisualPriorityProgress() => Status switch
    {
        QuestInfo.Finished => 1102,
        QuestInfo.Available => 1101 - (int)(Progress * 100f),
        _ => 1000,
    };
}
