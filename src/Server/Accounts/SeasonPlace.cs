namespace Kesh.Server.Accounts;

/// <param name="Uid">The player, or a rival that the server has made up.</param>
/// <param name="Rating">At the season's end.</param>
/// <param name="RatingMax">The highest of the season.</param>
internal readonly record struct SeasonPlace(long Uid, int Rating, int RatingMax);
