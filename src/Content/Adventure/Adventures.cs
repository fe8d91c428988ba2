namespace Kesh.Content.Adventure;

/// <summary>An event with stages of tasks that runs for a limited time.</summary>
[DictionaryTemplate(30, "adventures", "Adventures", "Приключения"), Titled, Localized]
public sealed partial class Adventures : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;
    [AtLeast(1)] public TimeSpan Duration;
    [AtLeast(1)] public TimeSpan StageDuration;

    /// <summary>The rewards, sorted by the number of points that they need.</summary>
    [Required] public List<ProgressStruct> Progress;
    [Required] public List<TasksList> Stages;

    /// <summary>The currency in which the event's points are counted.</summary>
    [ByCode(nameof(MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }
    public Restrictions Conditions;

    /// <summary>
    /// Decides whether the home window shows the event. The event competes with offers for a few places there, and the
    /// highest priorities win.
    /// </summary>
    public int Priority;

    public sealed partial class ProgressStruct : ContentEntity
    {
        [AtLeast(1)] public int Points;
        [Required] public Bonus Reward;
    }

    public sealed partial class TasksList : ContentEntity
    {
        [AtLeast(1)] public int Num;
        [IdOf<AdventureTasks>, Required] public List<int> Tasks;
    }
}
