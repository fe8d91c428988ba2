namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// What the server knows about a player for whom it has found a battle. The other players' games use it to check what
/// this player's game reports.
/// </summary>
/// <param name="RatingMax">The player's highest rating. The end of a season can lower it.</param>
/// <param name="CardLevels">Level index of each card that the player has, by card id.</param>
public sealed record KnownPlayer(int Rating, int RatingMax, int CastleLevel, IReadOnlyDictionary<int, int> CardLevels);
