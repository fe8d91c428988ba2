using Kesh.Client.User.Quests;

namespace Kesh.Client.User.Adventure;

/// <summary>The player's progress in one task of an event.</summary>
public sealed class AdventureGoalData(int id) : IQuestInfo
{
    public int Id { get; } = id;

    public int Goal { get; set; }

    public int Value { get; set; }

    public int PrevValue { get; set; }

    /// <summary>Number of the task's current level in <c>AdventureTasks.Stages</c>, from 1.</summary>
    public int Stage { get; set; }

    /// <summary>The task's status as a number, such as <see cref="QuestInfo.Available"/>.</summary>
    public int Status { get; set; }

    public float Progress => IQuestInfo.GetProgress(Value, Goal);

    public int VisualPriorityProgress() => Status switch
    {
        QuestInfo.Finished => 1102,
        QuestInfo.Available => 1101 - (int)(Progress * 100f),
        _ => 1000,
    };
}
