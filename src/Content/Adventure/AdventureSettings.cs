namespace Kesh.Content.Adventure;

/// <summary>
/// The rules of an adventure run, which is a series of battles with its own deck, lives and modifiers.
/// </summary>
[SettingsTemplate(67, "adventureSettings")]
public sealed partial class AdventureSettings : ContentEntity
{
    /// <summary>
    /// Number of decks that the player can choose from at the start of a run. The window has no room for more than
    /// three.
    /// </summary>
    [AtLeast(1), AtMost(3)] public int StartDeckCount;

    /// <summary>Number of cards in each of these decks. The window has no room for more than eight.</summary>
    [AtLeast(1), AtMost(8)] public int StartDeckCardsCount;
    public List<InitStartCard> InitStartDeck;

    /// <summary>Number of cards that a player must own before they can start a run.</summary>
    [AtLeast(0)] public int MinDeckSize;

    /// <summary>
    /// Number of modifiers that the player can choose from whenever they get a new one. The window has no room for more
    /// than three.
    /// </summary>
    [AtLeast(1), AtMost(3)] public int ModifiersCount;
    [AtLeast(1)] public int MaxMatches;

    /// <summary>Number of battles after which the difficulty rises by one level; 0 if it never rises.</summary>
    [AtLeast(0)] public int IncDifficultyAfterMatches;

    /// <summary>Number of lives in a run. Some windows have no room for more than four hearts.</summary>
    [AtLeast(1), AtMost(4)] public int CountLifes;
    [AtLeast(0)] public int AdRestoreLifes;

    /// <summary>
    /// The kind of treasure map that players get for free. A player's first run of each day refills these maps up to
    /// the limit in <see cref="CurrencySkillLimit"/>.
    /// </summary>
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
