namespace Kesh.Server.Accounts;

/// <param name="Uid">Id of the player, or of a made-up rival.</param>
/// <param name="Rating">Rating at the end of the season.</param>
/// <param name="RatingMax">Highest rating that the player reached in the season or kept from earlier ones.</param>
internal readonly record struct SeasonPlace(long Uid, int Rating, int RatingMax);
