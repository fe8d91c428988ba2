namespace Kesh.Client.User.Quests;

/// <summary>An entry in a list of tasks, or in the list of progress after a battle.</summary>
public interface IQuestInfo
{
    int Id { get; }

    int Goal { get; }

    int Value { get; }

    /// <summary>The earlier value with which the result of a battle compares the current one.</summary>
    int PrevValue { get; }

    /// <summary>
    /// The progress as a fraction; 1 means done. An entry that must come first in the list returns more than 1.
    /// </summary>
    float Progress { get; }

    /// <summary>
    /// Sort key; the lowest comes first. The list after a battle is sorted by progress first, and only then by this
    /// key.
    /// </summary>
    int VisualPriorityProgress();

    internal static float GetProgress(int value, int goal) => Math.Min(value, goal) / (float)Math.Max(1, goal);
}
