namespace Kesh.Content.Economy;

/// <summary>The stages of a season's battle pass, with their rewards.</summary>
[DictionaryTemplate(12, "battlePassSeason", "BattlePassSeasons", "BattlePass: сезоны"), Titled, Localized]
public sealed partial class BattlePassSeason : ContentEntity
{
    public string SeasonNum;
    [Asset(AssetKind.Picture), Required] public string HomeImage;
    [Asset(AssetKind.Picture), Required] public string HeaderImage;
    [Asset(AssetKind.Picture)] public string WidgetImage;
    [Asset(AssetKind.Picture)] public string OfferImage;
    [Required] public List<Stage> Stages;

    /// <summary>Number of points for one bonus level. Bonus levels follow after the last stage.</summary>
    [AtLeast(1)] public int BonusLevelPoints;
    [Required] public Money BonusLevelReward;

    public sealed partial class Stage : ContentEntity
    {
        [AtLeast(1)] public int Index;

        /// <summary>Total number of points in the season at which a player reaches the stage.</summary>
        [AtLeast(1)] public int Points;
        [Required] public partial Bonuses? Bonus { get; }
        [Required] public partial Bonuses? PremiumBonus { get; }
    }
}
