using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>What the rules ask about a player of the battle.</summary>
public readonly record struct BattleSeat(Team Team, int Order)
{
    public int CastleLevel { get; init; }

    public int RatingMax { get; init; }

    /// <summary>Cards that he may still place.</summary>
    public int Summons { get; init; }
}
