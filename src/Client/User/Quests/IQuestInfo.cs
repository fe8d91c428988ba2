namespace Kesh.Client.User.Quests;

/// <summary>A line in a list of tasks or of what a fight brought on.</summary>
public interface IQuestInfo
{
    int Id { get; }

    int Goal { get; }

    int Value { get; }

    /// <summary>Before the last fight.</summary>
    int PrevValue { get; }

    /// <summary>1 when it is done.</summary>
    float Progress { get; }

    /// <summary>The lowest comes first.</summary>
    int VisualPriorityProgress();

    internal static float GetProgress(int value, int goal) => Math.Min(value, goal) / (float)Math.Max(1, goal);
}
