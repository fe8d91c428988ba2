using Kesh.Content;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>What the screen of a battle's result shows. Win rates are percents.</summary>
public sealed record FightFinishContext(FightResultType BattleResult, Action OnAfterClose)
{
    /// <summary>The player himself has left the fight.</summary>
    public bool HasLeft { get; init; }

    public int RatingBeforeFight { get; init; }

    public int OpponentRatingBeforeFight { get; init; }

    /// <summary>None where it would say nothing.</summary>
    public int? WinRateBeforeFight { get; init; }

    /// <inheritdoc cref="WinRateBeforeFight"/>
    public int? OpponentWinRateBeforeFight { get; init; }
}
