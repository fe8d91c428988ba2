using Kesh.Client.User.Quests;

namespace Kesh.Client.User.Adventure;

/// <summary>A life won back by a video, among what a fight brought on.</summary>
public sealed class HeartsResurrectQuestInfo : IQuestInfo
{
    public int Id => 0;

    public int Goal => 1;

    public int Value => 1;

    public int PrevValue => 1;

    public float Progress => 100f;

    public int VisualPriorityProgress() => 1000;
}
