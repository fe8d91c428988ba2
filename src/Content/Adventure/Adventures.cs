namespace Kesh.Content.Adventure;

/// <summary>An event for a time, with stages of tasks.</summary>
[DictionaryTemplate(30, "adventures", "Adventures", "Приключения"), Titled, Localized]
public sealed partial class Adventures : ContentEntity
{
    [Asset(AssetKind.Picture)] public string Icon;
    public TimeSpan Duration;
    public TimeSpan StageDuration;

    /// <summary>By rising points.</summary>
    public List<ProgressStruct> Progress;
    public List<TasksList> Stages;

    /// <summary>The currency of the event's points.</summary>
    [ByCode(nameof(MoneyType.Code))] public partial MoneyType? MoneyType { get; }
    public Restrictions Conditions;

    /// <summary>Among the pictures of the home screen.</summary>
    public int Priority;

    public sealed partial class ProgressStruct : ContentEntity
    {
        public int Points;
        public Bonus Reward;
    }

    public sealed partial class TasksList : ContentEntity
    {
        public int Num;
        [IdOf<AdventureTasks>] public List<int> Tasks;
    }
}
