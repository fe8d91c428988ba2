using Kesh.Content;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>What the screen of a battle's result shows. Win rates are percents.</summary>
public sealed record FightFinishContext(FightResultType BattleResult, Action OnAfterClose)
{
    public int RatingBeforeFight { get; init; }

    public int OpponentRatingBeforeFight { get; init; }

    public int WinRateBeforeFight { get; init; }

    public int OpponentWinRateBeforeFight { get; init; }
}
