using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Rewards;
using Kesh.Content;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>What the screen of a battle's rewards shows.</summary>
public sealed record FightRewardsContext(FightResultType BattleResult, Action OnAfterClose) : IQuestionContext
{
    /// <summary>The player himself has left the fight.</summary>
    public bool HasLeft { get; init; }

    /// <summary>Matches of a run before this one; 0 in any other battle.</summary>
    public int StageNumber { get; init; }

    /// <summary>Matches of a run; 0 in any other battle.</summary>
    public int StageMax { get; init; }

    public int CurrentWidgetIndex { get; init; }

    public bool VideoChestAdAllowed { get; init; }

    public IReadOnlyList<RewardInfo> Rewards { get; init; } = [];

    /// <summary>Cards, which pairs win beside the money.</summary>
    public IReadOnlyList<BonusInfo> Cards { get; init; } = [];

    public FightResultInfo? FightResultInfo { get; init; }

    public bool HeartsResurrectAdAllowed { get; init; }

    /// <summary>Told whether the player goes on with his run.</summary>
    public Action<bool>? OnResult { get; init; }

    public void Decide() => OnResult?.Invoke(true);
}
