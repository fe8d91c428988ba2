namespace Kesh.Content.Economy;

/// <summary>The rewards for the best players of a season.</summary>
[DictionaryTemplate(39, "seasonRewards", "SeasonRewards", "Награда Лидеров")]
public sealed partial class SeasonRewards : ContentEntity
{
    [Required] public List<RatingTable> RatingRewards;

    /// <summary>The reward for a range of places, both ends included.</summary>
    public sealed partial class RatingTable : ContentEntity
    {
        [AtLeast(1)] public int PlaceMin;
        [AtLeast(1)] public int PlaceMax;
        [Required] public partial Bonuses? Bonus { get; }
        [Required] public ChestIcons Chest;

        public sealed partial class ChestIcons : ContentEntity
        {
            [Asset(AssetKind.Picture), Required] public string IconPathBase;
            [Asset(AssetKind.Picture), Required] public string IconPathCoverClosed;
            [Asset(AssetKind.Picture), Required] public string IconPathShadow;
        }
    }
}
