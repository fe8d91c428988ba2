namespace Kesh.Content.Economy;

/// <summary>A counter that the server keeps for each player.</summary>
[DictionaryTemplate(11, "skills", "Skills", "Характеристики"), Titled]
public sealed partial class Skill : ContentEntity
{
    // The misspelling is intentional, because the content and the saved players contain these codes.
    public const string BattlePassScores = "BATLLE_PASS_SCORES";
    public const string BattlePassScoresCap = "BATLLE_PASS_SCORES_CAP";
    public const string BattlePassPremium = "BATLLE_PASS_PREMIUM";
    public const string LeagueRating = "LEAGUE_RATING";
    public const string LeagueRatingMax = "LEAGUE_RATING_MAX";
    public const string CommonMapLimit = "PVE_TREASURECARD_COMMON_LIMIT";

    [Required] public string Code;
}
