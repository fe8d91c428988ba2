namespace Kesh.Content.Adventure;

/// <summary>The rules of a run: a chain of matches with a deck, lives and modifiers of its own.</summary>
[SettingsTemplate(67, "adventureSettings")]
public sealed partial class AdventureSettings : ContentEntity
{
    /// <summary>Decks to choose from.</summary>
    [Required] public int StartDeckCount;
    [Required] public int StartDeckCardsCount;
    public List<InitStartCard> InitStartDeck;

    /// <summary>Cards that a player must own.</summary>
    public int MinDeckSize;

    /// <summary>Modifiers to choose from.</summary>
    public int ModifiersCount;
    [Required] public int MaxMatches;

    /// <summary>0 is never.</summary>
    public int IncDifficultyAfterMatches;
    [Required] public int CountLifes;
    public int AdRestoreLifes;

    /// <summary>What opens a run.</summary>
    public partial Item? CurrencyItem { get; }
    [ByCode(nameof(Skill.Code))] public partial Skill? CurrencySkillLimit { get; }
    public bool CurrencyIsRestored;
    public Money RerollCost;
    [Asset(AssetKind.Prefab)] public List<string> BattlegroundSkins;
    public int AdChestAvailableAfterFights;

    public sealed partial class InitStartCard : ContentEntity
    {
        [ByCode(nameof(CardRarity.Rarity)), Required] public partial CardRarity? Rarity { get; }
        public int Count;
    }
}
