namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>What the game server tells of a player who was matched: it holds whatever he says of himself.</summary>
/// <param name="Rating">Where he stands.</param>
/// <param name="RatingMax">His best one.</param>
/// <param name="CastleLevel">How strong his castle is.</param>
/// <param name="CardLevels">Of all cards that he has.</param>
public sealed record KnownPlayer(int Rating, int RatingMax, int CastleLevel, IReadOnlyDictionary<int, int> CardLevels);
