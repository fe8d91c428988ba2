using Kesh.Client.Ui.Roles;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>A row of the league ladder.</summary>
/// <param name="rating">The rating that the player needs for this row.</param>
/// <param name="userRating">The player's highest rating. The end of a season can lower it.</param>
/// <param name="collected">
/// Whether the player has taken the reward. In the row of a league: whether they have reached its rating.
/// </param>
/// <param name="ratingDiff">
/// Difference from the rating of the row below. For the lowest row: from that of the row above.
/// </param>
public class Data(int rating, int userRating, bool collected, int ratingDiff)
{
    public int Rating => rating;

    public int UserRating => userRating;

    public int RatingDiff => ratingDiff;

    public bool Collected { get; set; } = collected;

    public bool Collectable => userRating >= rating && !Collected;

    public bool Locked => userRating < rating;

    /// <summary>Whether the player has come more than halfway from the row below to this one.</summary>
    public bool IsReached => rating - (ratingDiff * 0.5f) < userRating;

    public StateRole GetState() => Collected ? StateRole.Collected : Locked ? StateRole.New : StateRole.Collectable;
}

/// <param name="number">Position of the league from the bottom, starting with 1.</param>
public sealed class LeagueData(int rating, int userRating, bool collected, int ratingDiff, Leagues league, int number)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Leagues League => league;

    public int Number => number;

    public bool IsWithCards() => league.Cards is { Count: > 0 };

    public bool IsWithSpecialCells() => league.SpecialCellsOptions?.ViewCells is { Count: > 0 };
}

public sealed class MoneyData(int rating, int userRating, bool collected, int ratingDiff, Bonus.BonusMoney bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus.BonusMoney MoneyBonus => bonus;
}

public sealed class CardData(int rating, int userRating, bool collected, int ratingDiff, Bonus.BonusCard bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus.BonusCard CardBonus => bonus;
}

public sealed class LootboxData(int rating, int userRating, bool collected, int ratingDiff, Bonus.BonusLootbox bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus.BonusLootbox LootboxBonus => bonus;
}

public sealed class EmojiData(int rating, int userRating, bool collected, int ratingDiff, Bonus bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus Bonus => bonus;
}

public sealed class AvatarData(int rating, int userRating, bool collected, int ratingDiff, Bonus bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus Bonus => bonus;
}

public sealed class AvatarFrameData(int rating, int userRating, bool collected, int ratingDiff, Bonus bonus)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Bonus Bonus => bonus;
}

/// <summary>The row between the ordinary leagues and those that are played in seasons.</summary>
public sealed class SeasonLeaguesSeparatorData() : Data(int.MaxValue, 0, false, 0);
