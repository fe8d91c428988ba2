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

/// <summary>The chest for the last season of the leagues, also when it ends while the player is at home.</summary>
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

    /// <summary>The queue may be emptied before it gets here: the rewards are shown when they open, and only once.</summary>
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
