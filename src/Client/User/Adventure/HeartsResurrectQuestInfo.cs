using Kesh.Client.User.Quests;

namespace Kesh.Client.User.Adventure;

/// <summary>
/// An entry in the list of progress after a battle: the player can win back a life. Its progress is far above 1, so
/// that it comes first in the list.
/// </summary>
public sealed class HeartsResurrectQuestInfo : IQuestInfo
{
    public int Id => 0;

    public int Goal => 1;

    public int Value => 1;

    public int PrevValue => 1;

    public float Progress => 100f;

    public int VisualPriorityProgress() => 1000;
}
