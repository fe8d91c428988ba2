using Kesh.Content.Battle;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>What a bot is to be like.</summary>
public sealed record CreateBotConfig(Bot BotConfig, int Uid, string Nick)
{
    public int Rating { get; init; }

    public int RatingMax { get; init; }

    public Team Team { get; init; }

    /// <summary>The seat within the team.</summary>
    public int Order { get; init; }

    public int CastleLevel { get; init; }

    /// <summary>Added to the level of every card.</summary>
    public int BaseCardsLevelIndex { get; init; }
}
