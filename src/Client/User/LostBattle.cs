namespace Kesh.Client.User;

/// <summary>A duel or co-op battle that counts as a defeat because the player restarted the game during it.</summary>
/// <param name="Cost">Rating that the player lost.</param>
public sealed record LostBattle(int Cost, bool IsCoop);
