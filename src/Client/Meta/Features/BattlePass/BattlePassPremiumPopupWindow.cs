using Kesh.Client.Meta.Rewards;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>What a past season left: one season at a time, the last one first.</summary>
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
                var bonuses = BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", reply["data"], userInfo.Storage);
                Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);
                rewards.Show(new RewardContext(bonuses, userInfo.Storage)
                {
                    OnClose = userInfo.HasLastBattlePassSeasonReward() ? static () => ScreenType.BattlePassPremiumPopup.Open() : null,
                });
            },
            OnError = Log.Error,
        }.Send();
    }
}
