namespace Kesh.Content.Adventure;

[DictionaryTemplate(31, "adventureTasks", "AdventureTasks", "Приключения: задачи"), Titled, Localized]
public sealed partial class AdventureTasks : ContentEntity
{
    [Asset(AssetKind.Picture)] public string Icon;
    public List<StageStruct> Stages;

    public sealed partial class StageStruct : ContentEntity
    {
        public int Index;
        public TargetQuests Target;
        public List<Bonus> Reward;
    }
}
