using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>
/// Gives the player gold from past seasons of the battle pass: for rewards that they reached but didn't take, and for
/// points beyond the last stage. Shows one season at a time, starting with the latest.
/// </summary>
[UiScreen(ScreenType.BattlePassPremiumPopup)]
public sealed class BattlePassPremiumPopupWindow(UserInfo userInfo, RewardShower rewards) : Window
{
    protected override void OnOpen(object? context)
    {
        if (!userInfo.HasLastBattlePassSeasonReward())
        {
            CloseSelf();
            return;
        }

        OnClick(ButtonRole.Ok, OnOkButtonClick);
        SetAmount(TextRole.Amount, userInfo.GetLastBattlePassSeasonRewardValue());
    }

    private void OnOkButtonClick()
    {
        CloseSelf();
        new BattlePassGetRewardLastSeasonCommand
        {
            OnSuccess = reply =>
            {
                userInfo.ClaimBattlePassReward();
                rewards.Show(new RewardContext(userInfo.TakeRewards(reply), userInfo.Storage)
                {
                    OnClose = userInfo.HasLastBattlePassSeasonReward() ? static () => ScreenType.BattlePassPremiumPopup.Open() : null,
                });
            },
            OnError = Log.Error,
        }.Send();
    }
}
