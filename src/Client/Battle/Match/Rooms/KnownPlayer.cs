namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// What the server knows about a player for whom it has found a battle. This game uses it to check what the player's
/// own game reports.
/// </summary>
/// <param name="RatingMax">Highest rating that the player has reached.</param>
/// <param name="CardLevels">Level index of each card that the player has, by card id.</param>
public sealed record KnownPlayer(int Rating, int RatingMax, int CastleLevel, IReadOnlyDictionary<int, int> CardLevels);
