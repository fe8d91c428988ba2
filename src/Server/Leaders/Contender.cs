using Kesh.Core.Amf3;

namespace Kesh.Server.Leaders;

/// <summary>What lists of the best need of a player.</summary>
/// <param name="Uid">Below 1000 it is a rival that the server has made up.</param>
/// <param name="Name">As others see it.</param>
/// <param name="Rating">Where the player stands.</param>
/// <param name="RatingMax">The best since the season began.</param>
/// <param name="AvatarId">The portrait.</param>
/// <param name="AvatarFrameId">Its frame.</param>
internal sealed record Contender(long Uid, string Name, int Rating, int RatingMax, int AvatarId, int AvatarFrameId)
{
    /// <summary>In Unix seconds, when the season began in which the player was last here.</summary>
    public double Season { get; init; }

    /// <summary>How the season ended that the player had been in before.</summary>
    public int LastRating { get; init; }

    public int LastRatingMax { get; init; }

    /// <summary>Which one that was.</summary>
    public double LastSeason { get; init; }

    public static Contender Of(long uid, Amf state) => new(
        uid, state.GetString("name"), state.GetInt("rating"), state.GetInt("ratingMax"), state.GetInt("avatarId"), state.GetInt("avatarFrameId"))
    {
        Season = state.GetDouble("battlePassLastSeasonTime"),
        LastRating = state.GetInt("seasonLastRating"),
        LastRatingMax = state.GetInt("seasonLastRatingMax"),
        LastSeason = state.GetDouble("seasonLastStart"),
    };
}
