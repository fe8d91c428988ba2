using Kesh.Content.Battle;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>Values that a bot's participant is created from.</summary>
public sealed record CreateBotConfig(Bot BotConfig, int Uid, string Nick)
{
    public int Rating { get; init; }

    public int RatingMax { get; init; }

    public Team Team { get; init; }

    /// <summary>Seat within the team, 0 or 1.</summary>
    public int Order { get; init; }

    public int CastleLevel { get; init; }

    /// <summary>Number that is added to the level index of each of the bot's cards.</summary>
    public int BaseCardsLevelIndex { get; init; }
}
