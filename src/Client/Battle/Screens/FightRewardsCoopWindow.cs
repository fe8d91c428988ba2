using Kesh.Client.App.Player;
using Kesh.Client.App.Rewards;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Screens;

/// <summary>What a co-op fight has brought, and the quests that it has brought on.</summary>
[UiScreen(ScreenType.FightRewardsCoop)]
public sealed class FightRewardsCoopWindow(UserInfo user, FightRewardStorage storage) : Window
{
    protected override void OnOpen(object? context)
    {
        var fight = (FightRewardsContext)context!;
        OnAfterClose = fight.OnAfterClose;

        // For the home screen.
        storage.Clear();
        storage.Add(fight.Rewards);
        _ = SetState(storage.Get().Count > 0 ? StateRole.Reward : StateRole.EmptyReward);
        GetContainer(ContainerRole.Rewards)!.FillWithItems(fight.Rewards, (view, reward) => reward.FillView(view, Storage));
        var pages = new ProgressPages(Refs, user);
        OnClick(ButtonRole.Left, () => pages.Turn(-1));
        OnClick(ButtonRole.Right, () => pages.Turn(1));
        CloseOn(ButtonRole.Close, ButtonRole.Continue);
        WhileOpened.Add(Streams.Subscribe(SyncEvent.QuestsUpdated, pages.Rebuild));
        pages.Rebuild();
        _ = SetState(fight.BattleResult switch
        {
            FightResultType.Victory => StateRole.Victory,
            FightResultType.Defeat => StateRole.Defeat,
            _ => StateRole.Draw,
        });
    }
}
