namespace Kesh.Simulation;

/// <summary>What a fight needs to know about a player.</summary>
public readonly record struct FightPlayer(int PlayerId, int RatingMax);
