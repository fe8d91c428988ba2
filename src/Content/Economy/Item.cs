namespace Kesh.Content.Economy;

/// <summary>Something that players collect and use up, such as a treasure map for an adventure.</summary>
[DictionaryTemplate(44, "items", "Items", "Предметы"), Titled, Localized]
public sealed partial class Item : ContentEntity
{
    [Localized] public string Description;
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public partial CardRarity? Rarity { get; }

    [Union("ItemType")]
    [Variant<TreasureMapItem>("treasureMap")]
    [Required] public ContentEntity? Type;

    public sealed partial class TreasureMapItem : ContentEntity
    {
        [Required] public List<TreasureMapBonuses> Bonuses;

        /// <summary>The reward that the map adds to each victory at one difficulty of the adventure.</summary>
        public sealed partial class TreasureMapBonuses : ContentEntity
        {
            [Required] public partial AdventureDifficulty? Difficulty { get; }
            [Required] public partial Bonuses? BonusId { get; }
        }
    }
}
