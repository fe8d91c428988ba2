using Kesh.Content;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Content of the window with a battle's result. Win rates are in percent.</summary>
public sealed record FightFinishContext(FightResultType BattleResult, Action OnAfterClose)
{
    /// <summary>Whether the player has left the battle early.</summary>
    public bool HasLeft { get; init; }

    /// <summary>Whether the player has won because the opponent has left the battle early.</summary>
    public bool HasOpponentLeft { get; init; }

    public int RatingBeforeFight { get; init; }

    public int OpponentRatingBeforeFight { get; init; }

    public int WinRateBeforeFight { get; init; }

    public int OpponentWinRateBeforeFight { get; init; }
}
