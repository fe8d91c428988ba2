namespace Kesh.Content.Adventure;

/// <summary>The rules of a run: a chain of matches with a deck, lives and modifiers of its own.</summary>
[SettingsTemplate(67, "adventureSettings")]
public sealed partial class AdventureSettings : ContentEntity
{
    /// <summary>Decks to choose from.</summary>
    [AtLeast(1)] public int StartDeckCount;
    [AtLeast(1)] public int StartDeckCardsCount;
    public List<InitStartCard> InitStartDeck;

    /// <summary>Cards that a player must own.</summary>
    [AtLeast(0)] public int MinDeckSize;

    /// <summary>Modifiers to choose from.</summary>
    [AtLeast(1)] public int ModifiersCount;
    [AtLeast(1)] public int MaxMatches;

    /// <summary>0 is never.</summary>
    [AtLeast(0)] public int IncDifficultyAfterMatches;
    [AtLeast(1)] public int CountLifes;
    [AtLeast(0)] public int AdRestoreLifes;

    /// <summary>What opens a run.</summary>
    [Required] public partial Item? CurrencyItem { get; }
    [ByCode(nameof(Skill.Code))] public partial Skill? CurrencySkillLimit { get; }
    public bool CurrencyIsRestored;
    [Required] public Money RerollCost;
    [Asset(AssetKind.Field), Required] public List<string> BattlegroundSkins;
    [AtLeast(0)] public int AdChestAvailableAfterFights;

    public sealed partial class InitStartCard : ContentEntity
    {
        [ByCode(nameof(CardRarity.Rarity)), Required] public partial CardRarity? Rarity { get; }
        [AtLeast(1)] public int Count;
    }
}
