using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Content of the window with a battle's rewards.</summary>
public sealed record FightRewardsContext(FightResultType BattleResult, Action OnAfterClose) : IQuestionContext
{
    /// <summary>Whether the player has left the battle early.</summary>
    public bool HasLeft { get; init; }

    /// <summary>Number of battles in the adventure run before this one; 0 outside adventure runs.</summary>
    public int StageNumber { get; init; }

    /// <summary>Maximum number of battles in the adventure run; 0 outside adventure runs.</summary>
    public int StageMax { get; init; }

    public int CurrentWidgetIndex { get; init; }

    /// <summary>Treasure map of the adventure run; null if the player has started the run without one.</summary>
    public ItemInfo? TreasureMap { get; init; }

    public bool VideoChestAdAllowed { get; init; }

    public IReadOnlyList<RewardInfo> Rewards { get; init; } = [];

    /// <summary>Cards that the player gets for a co-op battle.</summary>
    public IReadOnlyList<BonusInfo> Cards { get; init; } = [];

    public FightResultInfo? FightResultInfo { get; init; }

    public bool HeartsResurrectAdAllowed { get; init; }

    /// <summary>
    /// Called when the player chooses to continue or to leave. The argument tells whether they continue.
    /// </summary>
    public Action<bool>? OnResult { get; init; }

    public void Decide() => OnResult?.Invoke(true);
}
