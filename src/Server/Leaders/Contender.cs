using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Seasons;

namespace Kesh.Server.Leaders;

/// <summary>What a ranking contains about a player.</summary>
/// <param name="Uid">Ids below 1000 belong to made-up rivals.</param>
/// <param name="RatingMax">Highest rating that the player reached in the season or kept from earlier ones.</param>
internal sealed record Contender(long Uid, string Name, int Rating, int RatingMax, int AvatarId, int AvatarFrameId)
{
    /// <summary>
    /// The latest season in which the player played, given as a time within it (usually its start), in Unix seconds.
    /// </summary>
    public double Season { get; init; }

    /// <summary>Rating at the end of the player's previous season.</summary>
    public int LastRating { get; init; }

    public int LastRatingMax { get; init; }

    /// <summary>
    /// The player's previous season, given as a time within it (usually its start), in Unix seconds; 0 if there is none
    /// or it is unknown.
    /// </summary>
    public double LastSeason { get; init; }

    public static Contender Of(long uid, Amf state, Storage storage) => new(
        uid, state.GetString("name"), state.GetInt("rating"), state.GetInt("ratingMax"), state.GetInt("avatarId"), state.GetInt("avatarFrameId"))
    {
        Season = PlayedSeason.GetTime(state, storage),
        LastRating = state.GetInt("seasonLastRating"),
        LastRatingMax = state.GetInt("seasonLastRatingMax"),
        LastSeason = state.GetDouble("seasonLastStart"),
    };
}
