using Kesh.Client.Ui.Roles;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>A row of the ladder.</summary>
/// <param name="rating">Where it stands.</param>
/// <param name="userRating">The player's best rating.</param>
/// <param name="collected">Its reward is taken.</param>
/// <param name="ratingDiff">How far it is from the row below.</param>
public class Data(int rating, int userRating, bool collected, int ratingDiff)
{
    public int Rating => rating;

    /// <summary>The rating that is written there.</summary>
    public virtual int ShownRating => rating;

    public int UserRating => userRating;

    public int RatingDiff => ratingDiff;

    public bool Collected { get; set; } = collected;

    public bool Collectable => userRating >= rating && !Collected;

    public bool Locked => userRating < rating;

    /// <summary>The player has come nearer to this row than to the one below.</summary>
    public bool IsReached => rating - (ratingDiff * 0.5f) < userRating;

    public StateRole GetState() => Collected ? StateRole.Collected : Locked ? StateRole.New : StateRole.Collectable;
}

/// <param name="number">The league's place from below, from 1.</param>
public sealed class LeagueData(int rating, int userRating, bool collected, int ratingDiff, Leagues league, int number)
    : Data(rating, userRating, collected, ratingDiff)
{
    public Leagues League => league;

    /// <summary>It stands at the end of the league below, and begins behind it.</summary>
    public override int ShownRating => league.GetRatingToAchieve();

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

/// <summary>From here on up players play for the season.</summary>
public sealed class SeasonLeaguesSeparatorData() : Data(int.MaxValue, 0, false, 0);
