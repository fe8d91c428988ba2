namespace Kesh.Content.Economy;

/// <summary>A task with a reward.</summary>
[DictionaryTemplate(18, "quests", "Quests", "Квесты"), Titled, Localized]
public sealed partial class Quest : ContentEntity
{
    [Localized, Required] public string Description;
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public partial Bonuses? BonusId { get; }
    [Required] public TargetQuests Target;
    [Required] public partial QuestTypes? Type { get; }

    /// <summary>
    /// Number of the slot to which the quest belongs. For each slot, the quest's type defines how many new quests a
    /// player gets and how many they can have at once.
    /// </summary>
    [AtLeast(1)] public int SlotId;
    public Restrictions Conditions;

    /// <summary>Whether players can't replace this quest, even if its type allows it.</summary>
    public bool RerollUnavailable;

    /// <summary>Whether only owners of the premium pass get the reward.</summary>
    public bool IsPremium;

    /// <summary>
    /// Whether the content lets players replace the quest. Even then, they can't replace it if it is itself a
    /// replacement.
    /// </summary>
    public bool CanReroll => !RerollUnavailable && Type is { RerollAvailable: true };
}
