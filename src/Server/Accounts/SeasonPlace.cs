namespace Kesh.Server.Accounts;

/// <param name="Uid">Id of the player, or of a made-up rival.</param>
/// <param name="Rating">Rating at the end of the season.</param>
/// <param name="RatingMax">
/// Highest rating during the season. Up to the lowest rating of the season leagues, it may be from an earlier season.
/// </param>
internal readonly record struct SeasonPlace(long Uid, int Rating, int RatingMax);
