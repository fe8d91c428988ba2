/*
 * Holds a stage's times and goals, and counts the completed goals afresh from their current status
 * at each call.
 */
using Kesh.Client.User.Quests;

namespace Kesh.Client.User.Adventure;

public sealed class AdventureStageData(int id)
{
    public int Id { get; } = id;

    public DateTime StartTime { get; set; }

    public DateTime FinishTime { get; set; }

    public List<AdventureGoalData> GoalCollection { get; } = [];

    public int GetNumCompletedGoals() => GoalCollection.Count(static goal => goal.Status == QuestInfo.Complete);
}
