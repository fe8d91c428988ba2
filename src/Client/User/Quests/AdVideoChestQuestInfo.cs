namespace Kesh.Client.User.Quests;

/// <summary>
/// An entry in the list of progress after a battle: a chest that the player can get by watching a video.
/// </summary>
public sealed class AdVideoChestQuestInfo(int priority) : IQuestInfo
{
    public int Id => 0;

    public int Goal => 0;

    public int Value => 0;

    public int PrevValue => 0;

    public float Progress => 1f;

    public int VisualPriorityProgress() => priority;
}
