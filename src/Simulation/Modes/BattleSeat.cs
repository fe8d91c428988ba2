using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>What the rules need to know about a player.</summary>
public readonly record struct BattleSeat(Team Team, int Order)
{
    public int CastleLevel { get; init; }

    public int RatingMax { get; init; }

    /// <summary>Number of cards that the player may still place.</summary>
    public int Summons { get; init; }
}
