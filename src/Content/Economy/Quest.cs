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

    /// <summary>The place in the list.</summary>
    [AtLeast(1)] public int SlotId;
    public Restrictions Conditions;

    /// <summary>Players can't swap it for another, whatever its type says.</summary>
    public bool RerollUnavailable;

    /// <summary>The reward is for owners of the premium pass.</summary>
    public bool IsPremium;

    /// <summary>Whether players may swap it for another.</summary>
    public bool CanReroll => !RerollUnavailable && Type is { RerollAvailable: true };
}
