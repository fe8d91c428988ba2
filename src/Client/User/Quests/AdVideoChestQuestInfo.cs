namespace Kesh.Client.User.Quests;

/// <summary>The chest for a video, among what a fight brought on.</summary>
public sealed class AdVideoChestQuestInfo(int priority) : IQuestInfo
{
    public int Id => 0;

    public int Goal => 0;

    public int Value => 0;

    public int PrevValue => 0;

    public float Progress => 1f;

    public int VisualPriorityProgress() => priority;
}
