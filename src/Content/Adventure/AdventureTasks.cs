/*
 * Describes tasks as stages, each with a target and a list of rewards; the stages of an Adventures
 * event refer to these records by id.
 */
namespace Kesh.Content.Adventure;

[DictionaryTemplate(31, "adventureTasks", "AdventureTasks", "Приключения: задачи"), Titled, Localized]
public sealed partial class AdventureTasks : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public List<StageStruct> Stages;

    public sealed partial class StageStruct : ContentEntity
    {
        /// <summary>
        /// The smallest index is 1, so it isn't a position in the list, which would start at 0.
        /// </summary>
        [AtLeast(1)] public int Index;
        [Required] public TargetQuests Target;
        [Required] public List<Bonus> Reward;
    }
}
