namespace Kesh.Simulation;

/// <summary>What a fight asks about a player of the battle.</summary>
public readonly record struct FightPlayer(int PlayerId, int RatingMax);
