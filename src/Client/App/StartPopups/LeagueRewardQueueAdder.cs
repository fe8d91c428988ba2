using Kesh.Client.Foundation;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.App.StartPopups;

/// <summary>
/// Shows the player's reward for a season that has ended. If the season ends while the player is at home, the reward
/// can open at once.
/// </summary>
public sealed class LeagueRewardQueueAdder(ScreenQueueController queue, UserInfo userInfo, AppContext appContext, Storage storage)
    : IScreenQueueAdder, IInitializable, IDisposable
{
    private IDisposable? _subscription;

    public void Initialize() => _subscription = Streams.Subscribe<Amf>(SyncEvent.SeasonEnd, _ => OnSeasonLeagueRewards());

    public void Dispose() => _subscription?.Dispose();

    public bool TryEnqueue()
    {
        var isDue = userInfo.LastLeagueSeasonReward is { Count: > 0 };
        OnSeasonLeagueRewards();
        return isDue;
    }

    private void OnSeasonLeagueRewards()
    {
        if (appContext.AppPhase.Value != AppPhase.Base || ScreenType.SearchOpponent.IsOpened() || ScreenType.Reward.IsOpened()
            || userInfo.LastLeagueSeasonReward is not { Count: > 0 } rewards)
        {
            return;
        }

        var league = userInfo.LastLeagueSeason;
        queue.Add(
            ScreenType.Reward,
            new RewardContext(rewards, storage) { LootboxId = league?.EndSeasonLootbox?.Id ?? 0, LastLeagueSeason = league },
            () => TryTake(rewards));
    }

    /// <summary>
    /// Marks the rewards as shown when their window opens. Marking them when they are queued would be too early,
    /// because the queue may be cleared before the window opens.
    /// </summary>
    private bool TryTake(List<BonusInfo> rewards)
    {
        if (userInfo.LastLeagueSeasonReward != rewards)
        {
            return false;
        }

        userInfo.LastLeagueSeasonReward = null;
        return true;
    }
}
