using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>Lists the rewards for the places on the leaderboard at the end of the season.</summary>
// The rewards inside a row lack the roles below. Without this attribute, the check of the screens would look for them
// there, too.
[UiScreen(ScreenType.LeadersRewardsList), MayLack(TextRole.CurrentPlace, ContainerRole.Rewards)]
public sealed class LeadersRewardListWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Ok, ButtonRole.Cancel, ButtonRole.Exit);
        var places = Storage.SeasonSettings.GetCurrentSeason(serverTime.UtcNow)?.Rewards?.RatingRewards ?? [];
        GetContainer(ContainerRole.Rewards)!.FillWithItems(places, (view, reward) =>
        {
            var (from, to) = (new Amount(reward.PlaceMin), new Amount(reward.PlaceMax));
            view.SetText(TextRole.CurrentPlace, from == to ? $"{from}" : $"{from}-{to}");
            _ = view.SetState(PlaceToStateRoleConverter.Convert(reward.PlaceMin));
            view.GetContainer(ContainerRole.Rewards)!.FillWithItems(reward.Bonus?.Elements ?? [], (item, element) => Fill(item, element.Data));
        });
    }

    private void Fill(ReferenceView view, Bonus reward)
    {
        reward.InitView(view, userInfo, isLootboxOpened: false);
        _ = view.SetState(StateRole.Collectable);
        view.OnClick(ButtonRole.Select, () =>
        {
            if (reward.Data is Bonus.BonusEmoji)
            {
                view.GetInnerRef(InnerRefRole.SelectedEmoji)?.SetState(StateRole.IdleAnimation);
            }
            else
            {
                reward.ShowInfoPopup(view, userInfo);
            }
        });
    }
}
